import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { Skeleton } from '@/ui/Skeleton'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { ClipActionBar } from './ClipActionBar'
import { ClipScene } from './ClipScene'
import { ClipSubtitleSlot } from './ClipSubtitleSlot'
import { ClipTargetSlot } from './ClipTargetSlot'
import { ClipUtilitySlot } from './ClipUtilitySlot'
import { FeedControls, FeedLayoutProvider } from './FeedLayout'
import { VIDEO_BAND } from './sceneMeasures'

export type ClipAwaitingCanvasProps = {
  /** Only the line that says that a clip is buffering, to be laid over its picture. */
  overlay?: boolean
  /** Pulses while the learner looks at it. */
  active?: boolean
  /** The header, the actions and the subtitles too, not only the video. */
  details?: boolean
  landscape?: boolean
  /** Where the video stands, when that is known. */
  mediaFrame?: { top: number; height: number; left?: number; width?: number }
  /** What is being waited for, when there is more to say than that something is loading. */
  statusLabel?: string
}

const WHOLE_WIDTH = { position: 'absolute', left: 0, right: 0 } as const

/** The outline of a clip page, on the template of a real one: nothing moves when that arrives. */
export const ClipAwaitingCanvas = memo(function ClipAwaitingCanvas({
  overlay = false,
  active = true,
  details = true,
  landscape = true,
  mediaFrame,
  statusLabel,
}: ClipAwaitingCanvasProps) {
  useTranslation()
  const frame = mediaFrame && [WHOLE_WIDTH, mediaFrame]
  if (overlay) {
    return (
      <View style={[frame ?? StyleSheet.absoluteFill, { pointerEvents: 'none' }]}>
        <AwaitingIndicator active={active} media={!landscape} />
      </View>
    )
  }
  return (
    <ClipScene
      testID="clip-loading-skeleton"
      role="progressbar"
      aria-busy
      aria-label={statusLabel ?? t('加载中…')}
      style={{ pointerEvents: 'none' }}
    >
      <View
        testID="clip-loading-video"
        style={frame ?? (landscape ? [WHOLE_WIDTH, VIDEO_BAND] : StyleSheet.absoluteFill)}
        aria-hidden
      >
        <Skeleton pulsing={active} className="flex-1 rounded-none" />
      </View>
      {details && <Details pulsing={active} landscape={landscape} statusLabel={statusLabel} />}
    </ClipScene>
  )
})

type DetailsProps = { pulsing: boolean; landscape: boolean; statusLabel?: string }

function Details({ pulsing, landscape, statusLabel }: DetailsProps) {
  const block = (className: string) => <Skeleton pulsing={pulsing} className={className} />
  return (
    <>
      <FeedLayoutProvider>
        <FeedControls>
          <ClipTargetSlot>{block('h-10 w-1/2')}</ClipTargetSlot>
        </FeedControls>
      </FeedLayoutProvider>
      {landscape ? (
        <ClipActionBar left={block('h-5 w-14')} right={block('h-5 w-16')} />
      ) : (
        <ClipUtilitySlot>
          <SideAction pulsing={pulsing} />
          <SideAction pulsing={pulsing} />
          <SideAction pulsing={pulsing} />
        </ClipUtilitySlot>
      )}
      <ClipSubtitleSlot testID="clip-loading-subtitles" landscape={landscape}>
        <View className="gap-3 rounded-subtitle bg-subtitle-surface p-3">
          {statusLabel === undefined ? (
            block('h-7 w-3/4')
          ) : (
            <Text typography="body" aria-live="polite">
              {statusLabel}
            </Text>
          )}
          {block('h-5 w-full')}
          {block('h-4 w-1/2')}
        </View>
      </ClipSubtitleSlot>
    </>
  )
}

function SideAction({ pulsing }: { pulsing: boolean }) {
  const { container, iconFrame, label } = nativeVisualTokens.mediaSideAction
  const size = nativeVisualTokens.iconSize.sideAction
  return (
    <View className="items-center" style={container}>
      <View className="items-center justify-center" style={iconFrame}>
        <Skeleton pulsing={pulsing} style={{ width: size, height: size }} />
      </View>
      <Skeleton pulsing={pulsing} className="w-8" style={{ height: label.lineHeight }} />
    </View>
  )
}
