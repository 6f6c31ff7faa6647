import { useMemo, useState } from 'react'
import type { ReactNode } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { ClipCenterPause } from '@/feed/controls/ClipCenterPause'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { ClipScene } from '@/feed/pager/ClipScene'
import { ClipSubtitleSlot } from '@/feed/pager/ClipSubtitleSlot'
import { useHorizontalBrowse } from '@/feed/pager/HorizontalBrowse'
import { ScalingDotsWindow } from '@/feed/pager/ScalingDotsWindow'
import { SCENE_MEASURES, VIDEO_BAND_BOTTOM } from '@/feed/pager/sceneMeasures'
import { NativeClipSurface } from '@/platform/clip-surface'
import { AppStatusBar } from '@/ui/AppStatusBar'
import { ClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { SCALING_DOTS_PRESENTATION as DOTS } from '@/ui/clip-geometry/clipPresentation'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useStableActions } from '@/ui/useStableActions'
import { AudioCues } from './AudioCues'
import type { AudioVisual } from './AudioCues'
import { canvasFrames } from './canvasFrames'
import { useClipPlayback } from './useClipPlayback'
import type { ClipPlaybackInputs } from './useClipPlayback'
import { useSidewaysPeek } from './useSidewaysPeek'

export type ClipCanvasProps = ClipPlaybackInputs & {
  audioVisual?: AudioVisual
  /** Each new value nudges the page to the left once. */
  horizontalPeekNonce?: number
  horizontalWhisper?: ReactNode
  /** What stands in the subtitle area. */
  lowerLayer?: ReactNode
  /** Kept free at the bottom, for a footer. */
  lowerInset?: number
  fillLowerLayer?: boolean
  overlayLayer?: ReactNode
  failureLayer?: ReactNode
  /** Takes the place of the position dots. */
  footer?: ReactNode
  /** The utility actions stand as a rail beside the picture. */
  containUtilityActions?: boolean
  onLongPress?: () => void
  onSelectHorizontalSibling?: (index: number) => void
  /** The page's own controls. */
  children?: ReactNode
}

const { clipSurface, statusBar } = nativeVisualTokens

/** The stage of a clip page: the video, and every layer around it. */
export function ClipCanvas(props: ClipCanvasProps) {
  const { active = true, moving = false, paused = false, failed = false, lowerInset = 0 } = props
  const { hidePauseArtwork = false, audioVisual, failureLayer } = props
  const { surface, events, scope, userPaused, isWatched, tap } = useClipPlayback(props)
  const { landscape, displayed } = surface

  const [scene, setScene] = useState({ width: 0, height: 0 })
  const [subtitleTop, setSubtitleTop] = useState<number>()
  const { band, picture, aboveSubtitles } = useMemo(
    () => canvasFrames({ scene, landscape, subtitleTop, lowerInset }),
    [scene, landscape, subtitleTop, lowerInset],
  )
  const peek = useSidewaysPeek(props.horizontalPeekNonce ?? 0, { allowed: isWatched })
  const peeking = { transform: [{ translateX: peek }] }

  const looksPlaying = active && (!paused || hidePauseArtwork)
  const takesTaps = props.playbackScope !== undefined || (!failed && !!props.source)
  const dotsBottom = props.lowerLayer ? subtitleTop : (subtitleTop ?? scene.height)
  return (
    <ClipLightBackdrop value={landscape}>
      {looksPlaying && !landscape && <AppStatusBar content={statusBar.media} />}
      <ClipScene
        testID="clip-stage"
        bottomInset={lowerInset}
        utilityViewport={props.containUtilityActions ? picture : undefined}
        onLayout={({ nativeEvent: { layout } }) => {
          const { width, height } = layout
          if (width !== scene.width || height !== scene.height) setScene({ width, height })
        }}
      >
        <Animated.View style={[styles.media, peeking]}>
          {surface.configuration && (
            <NativeClipSurface
              key={surface.key}
              testID="clip-surface"
              configuration={surface.configuration}
              contentRevealed={displayed}
              active={active}
              paused={paused || userPaused}
              playbackRate={props.playbackRate ?? 1}
              style={[StyleSheet.absoluteFill, surface.isVisible ? styles.visible : styles.hidden]}
              {...events}
            />
          )}
          {!failureLayer && (!displayed || surface.status !== 'ready') && (
            <ClipAwaitingCanvas
              overlay={displayed}
              details={false}
              landscape={landscape}
              active={isWatched && !failed}
            />
          )}
        </Animated.View>
        {looksPlaying && takesTaps && (
          <ClipCenterPause
            key={`press:${scope}`}
            playing={hidePauseArtwork || !userPaused}
            enabled={!moving}
            frame={band}
            onToggle={tap}
            onLongPress={moving ? undefined : props.onLongPress}
          />
        )}
        {picture && audioVisual && active && !failed && (
          <AudioCues frame={picture} visual={audioVisual} />
        )}
        {failureLayer && (
          <View
            className="pointer-events-box-none absolute top-0 right-2 left-2"
            style={{ height: aboveSubtitles }}
          >
            {failureLayer}
          </View>
        )}
        {/* With a z-index, so that what is raised in here stays under the overlays. */}
        <View className="pointer-events-box-none absolute inset-0 z-0">
          {props.children}
          {!props.footer && (landscape || (scene.height > 0 && dotsBottom !== undefined)) && (
            <PositionDots
              bottom={landscape ? undefined : dotsBottom}
              selectable={active && !moving}
              onSelect={props.onSelectHorizontalSibling}
              whisper={isWatched ? props.horizontalWhisper : undefined}
            />
          )}
        </View>
        <Animated.View style={[styles.subtitles, peeking]}>
          <ClipSubtitleSlot
            testID="clip-subtitles"
            landscape={landscape}
            inset={lowerInset}
            fillSpace={props.fillLowerLayer}
            onLayout={({ nativeEvent }) => setSubtitleTop(nativeEvent.layout.y)}
          >
            {props.lowerLayer}
          </ClipSubtitleSlot>
        </Animated.View>
        {props.overlayLayer}
        {props.footer}
      </ClipScene>
    </ClipLightBackdrop>
  )
}

type PositionDotsProps = {
  /** Over a portrait clip they stand above this line. Without it: under the video's band. */
  bottom?: number
  selectable: boolean
  onSelect?: (index: number) => void
  whisper?: ReactNode
}

function PositionDots({ bottom, selectable, onSelect, whisper }: PositionDotsProps) {
  const { total, index, hasLeadingCard, selectIndex } = useHorizontalBrowse()
  const { dotsOffset } = SCENE_MEASURES[useFeedScreenTier()]
  const { select } = useStableActions({
    select(wanted: number) {
      onSelect?.(wanted)
      selectIndex?.(wanted)
    },
  })
  const place =
    bottom === undefined
      ? { top: VIDEO_BAND_BOTTOM, topOffset: dotsOffset }
      : { top: Math.max(0, bottom - DOTS.height - DOTS.topOffset) }
  return (
    <ScalingDotsWindow
      {...place}
      total={total}
      activeIndex={index}
      hasLeadingCard={hasLeadingCard}
      onSelect={selectable && selectIndex ? select : undefined}
      whisper={whisper}
    />
  )
}

const styles = StyleSheet.create({
  media: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  subtitles: { position: 'absolute', inset: 0, pointerEvents: 'box-none' },
  visible: { opacity: clipSurface.visibleOpacity },
  hidden: { opacity: clipSurface.hiddenOpacity },
})
