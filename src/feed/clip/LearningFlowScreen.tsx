import { memo, useState } from 'react'
import { View } from 'react-native'
import { HorizontalSwipeWhisper } from '@/feed/hints/whispers'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { useHorizontalBrowse } from '@/feed/pager/HorizontalBrowse'
import { useDeferredPage } from '@/feed/pager/useDeferredPage'
import { t, useTranslation } from '@/i18n/translator'
import { errorMessage } from '@/lib/errors/errorMessage'
import { SubtitleWordDetailController } from '@/playback/lookup/SubtitleWordDetailController'
import { ServiceErrorScreen } from '@/ui/errors/ServiceErrorScreen'
import { MediaFailure } from '@/ui/notices/notices'
import { ClipCanvas } from './ClipCanvas'
import type { LearningFlowScreenProps } from './LearningFlowScreenProps'
import { StepActions, StepHeader } from './StepControls'
import { StepSubtitleOverlays, StepSubtitles } from './StepSubtitles'
import { useClipStep } from './useClipStep'
import type { ClipStep } from './useClipStep'
import { isLandscape } from './useClipSurface'
import { WindowEditorDock } from './WindowEditorDock'

export type StepProps = { screen: LearningFlowScreenProps; view: ClipStep }

/** One clip of one word, on a page of a feed. */
export function LearningFlowScreen(props: LearningFlowScreenProps) {
  const drawn = useDeferredPage(props)
  return drawn && <Step {...drawn} />
}

const Step = memo(function Step(screen: LearningFlowScreenProps) {
  const view = useClipStep(screen)
  const { contentWithdrawn, mediaError, onRetryMedia, step } = screen
  if (!contentWithdrawn) return <PlayingStep screen={screen} view={view} />
  if (mediaError && onRetryMedia) {
    return <ServiceErrorScreen error={mediaError} onRetry={onRetryMedia} />
  }
  return <ClipAwaitingCanvas active={view.isSettled} landscape={isLandscape(step.clip.poster)} />
})

function PlayingStep({ screen, view }: StepProps) {
  const { step, spaceId, mediaError, onRetryMedia, onPreviewWindow, onWindowSaved } = screen
  const { overlays, sequence, speed, feedback, hints } = view
  const { clip, stepId } = step
  const { editing } = overlays
  const { lookup } = view.subtitles
  const [durationMs, setDurationMs] = useState(0)
  const [dockHeight, setDockHeight] = useState(0)

  const onPauseTap = () => {
    sequence.onUserPauseTap()
    const hint = hints.activeHint
    if (hint === 'subtitle-tap' || hint === 'ai-explain') hints.dismissHint(hint)
  }
  const onPlaybackError = (error: Error) => {
    feedback.onPlaybackFailure(!onRetryMedia)
    screen.onPlaybackError(error)
  }
  const dismissSwipeHint = () => hints.dismissHint('horizontal-swipe')
  const dock = editing && onPreviewWindow && onWindowSaved && (
    <WindowEditorDock
      {...{ clip, view, durationMs, onPreviewWindow, onWindowSaved }}
      onHeight={setDockHeight}
    />
  )

  return (
    <View className="flex-1">
      <SubtitleWordDetailController
        state={lookup.state}
        spaceId={spaceId}
        clipId={clip.clipId}
        readOnly={screen.readOnly}
        onBack={lookup.closeDictionary}
        onSaved={lookup.vocabularySaved}
      />
      <ClipCanvas
        feedAudience={screen.feedAudience}
        feedPage={stepId}
        playbackScope={stepId}
        active={screen.active}
        prepared={screen.prepared}
        moving={screen.moving}
        source={view.source}
        sourceHeaders={clip.playbackHeaders}
        poster={clip.poster}
        playbackStartMs={view.played.startMs}
        playbackEndMs={view.played.endMs}
        playbackRate={speed.rate}
        sharedFeedAudio={!!screen.userId && speed.rate === 1 && !editing}
        paused={view.paused}
        pauseRequest={view.pauseRequest}
        resumeRequest={view.resumeRequest}
        hidePauseArtwork={sequence.videoPaused}
        audioVisual={sequence.videoVisual}
        onReady={screen.onReady}
        onReleased={screen.onReleased}
        onFirstFrame={screen.onFirstFrame}
        onPlaybackEnded={sequence.onVideoLoop}
        onPlaybackPosition={view.onPosition}
        onMediaDuration={setDurationMs}
        onPlaybackError={onPlaybackError}
        onBufferingChange={feedback.onBufferingChange}
        onPlaybackIntentChange={feedback.onPlaybackIntentChange}
        onPauseTap={onPauseTap}
        onLongPress={editing ? undefined : overlays.openSheet}
        horizontalPeekNonce={hints.peekNonce}
        horizontalWhisper={
          hints.activeHint === 'horizontal-swipe' && <SwipeHint onDismiss={dismissSwipeHint} />
        }
        onSelectHorizontalSibling={dismissSwipeHint}
        failed={!!mediaError}
        failureLayer={mediaError && <Failure error={mediaError} onRetry={onRetryMedia} />}
        containUtilityActions
        lowerInset={editing ? dockHeight : 0}
        lowerLayer={
          <StepSubtitles
            view={view}
            saveError={mediaError ? null : screen.persistenceError}
            onRetrySave={screen.onRetryPersistence}
          />
        }
        overlayLayer={<StepSubtitleOverlays clipId={clip.clipId} view={view} />}
        footer={dock}
      >
        <StepHeader screen={screen} view={view} />
        <StepActions key={`${spaceId}:${stepId}`} screen={screen} view={view} />
      </ClipCanvas>
    </View>
  )
}

/** A press on the hint does what it teaches. */
function SwipeHint({ onDismiss }: { onDismiss: () => void }) {
  const { index, right, selectIndex } = useHorizontalBrowse()
  if (!selectIndex) return null
  const move = () => {
    onDismiss()
    selectIndex(right ? index + 1 : Math.max(0, index - 1))
  }
  return <HorizontalSwipeWhisper onPress={move} />
}

function Failure({ error, onRetry }: { error: Error; onRetry?: () => void }) {
  useTranslation()
  return (
    <MediaFailure
      title={errorMessage(error, '无法加载视频，请重试。')}
      retry={onRetry && { label: t('重试视频'), onPress: onRetry }}
    />
  )
}
