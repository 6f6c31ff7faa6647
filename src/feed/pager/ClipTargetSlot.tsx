import type { ReactNode } from 'react'
import { View } from 'react-native'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { cn } from '@/ui/classNames'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import {
  CLIP_MEDIA_PRESENTATION,
  CLIP_RAIL_PRESENTATION,
} from '@/ui/clip-geometry/clipPresentation'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useClipSceneLayout } from './ClipScene'
import { useOptionalFeedLayout } from './FeedLayout'
import { SCENE_MEASURES } from './sceneMeasures'

export type ClipTargetSlotProps = {
  children?: ReactNode
  /** In the middle of a rail above the children. */
  leading?: ReactNode
  leftAccessory?: ReactNode
  trailing?: ReactNode
}

type FormProps = ClipTargetSlotProps & { height: number | undefined }

const { endInset } = CLIP_RAIL_PRESENTATION
const GAP_ABOVE_VIDEO = 2
const RAIL_INSET = 40
/** Between the screen's edge and what has a ground of its own. */
const GROUND_INSET = 6
/** Enough for the memory meter in English. On a small phone the middle of the rail gives way to it. */
const ACCESSORY_ROOM = 88
/** So much more than the middle that nothing is left for the latter to give. */
const GIVES_WAY_FIRST = 10_000

/** The header above the video. It belongs inside `FeedControls`. */
export function ClipTargetSlot(props: ClipTargetSlotProps) {
  const scene = useClipSceneLayout()
  const topInset = useOptionalFeedLayout()?.top ?? 0
  const videoTop = scene.height * CLIP_MEDIA_PRESENTATION.foregroundTopRatio
  const height = scene.height > 0 ? Math.max(0, videoTop - topInset - GAP_ABOVE_VIDEO) : undefined
  const Form = props.leading || props.leftAccessory ? RailForm : StageForm
  return <Form {...props} height={height} />
}

function StageForm({ height, trailing, children }: FormProps) {
  const { headerMoreTop } = SCENE_MEASURES[useFeedScreenTier()]
  const side = trailing ? nativeVisualTokens.clipActionBar.headerMoreClearance : endInset
  return (
    <View className="pointer-events-box-none">
      <View
        className="pointer-events-box-none items-center justify-center overflow-hidden"
        style={[
          { paddingHorizontal: side },
          height === undefined ? { minHeight: 80, paddingTop: 8 } : { height },
        ]}
      >
        {children}
      </View>
      {trailing && (
        <View className="absolute" style={{ top: headerMoreTop, right: endInset }}>
          {trailing}
        </View>
      )}
    </View>
  )
}

function RailForm({ height, leading, leftAccessory, trailing, children }: FormProps) {
  const { headerRailHeight } = SCENE_MEASURES[useFeedScreenTier()]
  const topInset = useOptionalFeedLayout()?.top ?? 0
  const marginTop = useClipLightBackdrop() ? 0 : Math.max(0, GROUND_INSET - topInset)
  // Both sides begin with the same room, or a phone would put the middle elsewhere than a browser.
  const sideRoom = leftAccessory ? ACCESSORY_ROOM : RAIL_INSET
  return (
    <View
      className="pointer-events-box-none"
      style={[
        { paddingHorizontal: endInset },
        height === undefined ? { minHeight: 118 } : { height },
      ]}
    >
      <View
        testID="clip-top-rail"
        className="pointer-events-box-none z-10 flex-row items-center"
        style={{ height: headerRailHeight, marginTop }}
      >
        <View className="grow" style={{ flexBasis: sideRoom }} />
        {leftAccessory && (
          <View
            testID="clip-top-left-accessory"
            className="absolute top-0 bottom-0 left-0 justify-center"
          >
            <RailGround className="-ml-3 px-1.5">{leftAccessory}</RailGround>
          </View>
        )}
        <RailGround className="shrink">{leading}</RailGround>
        <View
          className="grow"
          style={{
            flexBasis: sideRoom,
            flexShrink: GIVES_WAY_FIRST,
            minWidth: trailing ? RAIL_INSET : 0,
          }}
        />
        {trailing && (
          <View className="absolute top-0 right-0 bottom-0 justify-center">{trailing}</View>
        )}
      </View>
      <View
        testID="clip-target-stage"
        className="pointer-events-box-none flex-1 items-center justify-center pt-0.5 pb-2.5"
      >
        {children}
      </View>
    </View>
  )
}

/** What stands on the rail is drawn in ink, which can't be read on a clip that fills the page. */
function RailGround({ className, children }: { className?: string; children: ReactNode }) {
  const ground = !useClipLightBackdrop() && 'bg-sheet'
  return <View className={cn('rounded-full', ground, className)}>{children}</View>
}
