import { memo, useCallback, useLayoutEffect, useMemo, useState, type ReactNode } from 'react'
import { LearningFlowScreen } from '@/feed/clip/LearningFlowScreen'
import type { LearningStream } from '@/learning/session/LearningStream'
import type { StreamEntry } from '@/learning/session/sessionState'
import type { LearningFlow } from '@/learning/session/useLearningFlow'
import { usePlaybackWindow } from '@/learning/session/usePlaybackWindow'
import { clipPreparation } from '@/platform/clip-preparation'

type LearningEntryProps = {
  page: StreamEntry
  /** It is the pager's selected page. */
  active: boolean
  visible: boolean
  moving: boolean
  /** Its word was reviewed or marked as known, on this page or another. */
  targetReviewed: boolean
  manager: boolean
  spaceId: string
  userId: string | null
  persistenceError?: string
  flow: Pick<
    LearningFlow,
    'reportPlayerReady' | 'reportPlayerReleased' | 'reportPlaybackError' | 'confirmMastery'
  >
  stream: LearningStream
  onVisualReady: () => void
  onOverlayChange: (pageId: string, open: boolean) => void
  headerLeading: ReactNode
}

/** One clip page of the session on the clip screen, whose reports it carries back. */
export const LearningEntry = memo(function LearningEntry(props: LearningEntryProps) {
  const { page, active, targetReviewed, flow, stream, onVisualReady, onOverlayChange } = props
  const { material } = page
  const { stepId } = page.step
  const { clipId } = material
  const { current, setWindow } = usePlaybackWindow(
    clipId,
    material.mediaDigest,
    material.resourceVersions.clip ?? 0,
  )
  const { startMs: playbackStartMs, endMs: playbackEndMs } = current ?? {}
  const step = useMemo(() => {
    if (playbackStartMs === undefined) return page.step
    return { ...page.step, clip: { ...page.step.clip, playbackStartMs, playbackEndMs } }
  }, [page.step, playbackStartMs, playbackEndMs])

  const [hasFrame, setHasFrame] = useState(false)
  const reports = useMemo(
    () => ({
      onReady: () => flow.reportPlayerReady(stepId),
      onFirstFrame: () => setHasFrame(true),
      onReleased() {
        setHasFrame(false)
        flow.reportPlayerReleased(stepId)
      },
      onPlaybackEnded: () => stream.playbackEnded(stepId),
      onPlaybackError: (error: Error) => flow.reportPlaybackError(stepId, error),
      onConfirmMastery: (feedback: () => Promise<unknown>) => flow.confirmMastery(stepId, feedback),
      onClipReported: () => stream.omitReportedClip(clipId),
      onOverlayVisibilityChange: (open: boolean) => onOverlayChange(stepId, open),
    }),
    [flow, stream, stepId, clipId, onOverlayChange],
  )
  const reportShown = useCallback(() => {
    if (active) onVisualReady()
  }, [active, onVisualReady])

  // A neighbour has its first frame before the learner comes to it, and reports it only once. The
  // session counts a frame that was seen, so it hears of it when the page is on the screen.
  const showsFrame = hasFrame && active && props.visible && page.mediaStatus === 'ready'
  const isNews = showsFrame && !page.firstFrameReady
  useLayoutEffect(() => {
    if (!isNews) return
    onVisualReady()
    stream.firstFrame(stepId)
  }, [isNews, onVisualReady, stream, stepId])

  return (
    <LearningFlowScreen
      {...reports}
      feedAudience="member"
      spaceId={props.spaceId}
      userId={props.userId}
      step={step}
      playbackWindow={page.playbackWindow}
      contentUnavailable={page.contentUnavailable}
      contentWithdrawn={page.contentWithdrawn}
      staleResources={page.staleResources}
      mediaError={page.contentError ?? page.mediaError}
      persistenceError={props.persistenceError}
      active={active}
      visible={props.visible}
      moving={props.moving}
      readOnly={targetReviewed || page.readOnly}
      disabled={targetReviewed}
      headerLeading={props.headerLeading}
      canReviseWindow={props.manager}
      onUnavailableDisplayed={reportShown}
      onRetryMedia={stream.retry}
      onRetryPersistence={stream.retry}
      onPreviewWindow={clipPreparation.previewWindow}
      onWindowSaved={setWindow}
    />
  )
})
