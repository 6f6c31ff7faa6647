import { useCallback, useRef, type ComponentRef } from 'react'
import type { View } from 'react-native'
import type { SubtitleSelection } from './subtitleSelection'

/** Where a subtitle stands in the window. */
export type SubtitleFrame = { x: number; y: number; width: number; height: number }

export type SubtitleFrameListeners = {
  onSelect?: (selection: SubtitleSelection) => void
  /** Null while there is no subtitle. */
  onFrameChange?: (frame: SubtitleFrame | null) => void
}

/** Reports where a view stands, and once more just before a tap: its page may have moved since. */
export function useSubtitleFrame({ onSelect, onFrameChange }: SubtitleFrameListeners) {
  const ref = useRef<ComponentRef<typeof View>>(null)
  const reported = useRef<SubtitleFrame | null>(undefined)

  const report = useCallback(() => {
    if (!onFrameChange) return
    const box = ref.current?.getBoundingClientRect()
    if (box && !(box.width > 0 && box.height > 0)) return
    const frame = box ? { x: box.x, y: box.y, width: box.width, height: box.height } : null
    // The same record for the same place, or a listener that keeps it would draw for ever.
    if (JSON.stringify(frame) !== JSON.stringify(reported.current)) reported.current = frame
    onFrameChange(reported.current ?? null)
  }, [onFrameChange])

  const select = useCallback(
    (selection: SubtitleSelection) => {
      report()
      onSelect?.(selection)
    },
    [report, onSelect],
  )
  return { ref, report, select: onSelect && select }
}
