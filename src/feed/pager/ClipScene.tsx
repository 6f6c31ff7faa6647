import { createContext, use, useMemo, useState } from 'react'
import { View } from 'react-native'
import type { ViewProps } from 'react-native'
import { ClipBackdrop } from './ClipBackdrop'
import { usePageHeight } from './FeedLayout'

export type UtilityViewport = { top: number; height: number }

export type ClipSceneLayout = {
  /** 0 until the scene has been measured. */
  height: number
  bottomInset: number
  actionWidth: number
  setActionWidth: (width: number) => void
  utilityViewport?: UtilityViewport
}

export type ClipSceneProps = ViewProps & {
  /** Kept free at the bottom of the page, for a dock. */
  bottomInset?: number
  /** Where the utility actions stand as a rail. Without it they stand in the lower right corner. */
  utilityViewport?: UtilityViewport
}

const ClipSceneContext = createContext<ClipSceneLayout>({
  height: 0,
  bottomInset: 0,
  actionWidth: 0,
  setActionWidth: () => {},
})

export const useClipSceneLayout = (): ClipSceneLayout => use(ClipSceneContext)

/** The root of a feed page. It measures itself, and its slots place themselves by that. */
export function ClipScene({
  bottomInset = 0,
  utilityViewport,
  onLayout,
  children,
  ...rest
}: ClipSceneProps) {
  const [pageHeight, reportPageHeight] = usePageHeight()
  const [measured, setMeasured] = useState(0)
  const height = measured || pageHeight
  const [actionWidth, setActionWidth] = useState(0)
  const layout = useMemo(
    () => ({ height, bottomInset, actionWidth, setActionWidth, utilityViewport }),
    [height, bottomInset, actionWidth, utilityViewport],
  )
  return (
    <View
      {...rest}
      className="flex-1 overflow-hidden bg-canvas"
      onLayout={(event) => {
        setMeasured(event.nativeEvent.layout.height)
        reportPageHeight(event.nativeEvent.layout.height)
        onLayout?.(event)
      }}
    >
      <ClipBackdrop />
      {/* Until the scene is measured its slots stand in the wrong places, and would be seen to jump. */}
      <View className="pointer-events-box-none flex-1" style={{ opacity: height > 0 ? 1 : 0 }}>
        <ClipSceneContext value={layout}>{children}</ClipSceneContext>
      </View>
    </View>
  )
}
