import { useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { Size } from '@/ui/clip-geometry/clipGeometry'

/** A view's size in whole points. One that isn't larger than `tooSmall` is passing, and is ignored. */
export function useMeasuredSize({ assumed, tooSmall }: { assumed: Size; tooSmall: Size }) {
  const [measured, setMeasured] = useState<Size>()
  function onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
    const [width, height] = [Math.round(layout.width), Math.round(layout.height)]
    if (width <= tooSmall.width || height <= tooSmall.height) return
    if (width !== measured?.width || height !== measured.height) setMeasured({ width, height })
  }
  return { size: measured ?? assumed, isMeasured: measured !== undefined, onLayout }
}
