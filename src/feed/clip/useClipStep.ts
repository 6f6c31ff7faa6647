/*
 * Gathers the state of one clip page from the hooks for overlays, subtitles, feedback, speed,
 * sequence and hints, and returns it as the view that the page's parts share. Overlays and
 * subtitles come first, because they tell whether the clip is covered, which then steers the
 * sequence, the listening clock and the hints. Playback positions enter through onPosition and are
 * handed on in two time bases. Effects tell the owner about open overlays and displayed failures.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { markFeedHintLearned } from '@/feed/hints/feedHintJourney'
import { useHorizontalBrowse } from '@/feed/pager/HorizontalBrowse'
import { lookupResourcesStale, readableTranscript } from '@/learning/content/staleClipResources'
import { useSubtitleLookup } from '@/playback/lookup/useSubtitleLookup'
import { useListeningClock } from '@/playback/sequence/useListeningClock'
import { usePlaybackFeedback } from '@/playback/sequence/usePlaybackFeedback'
import { usePlaybackSequence } from '@/playback/sequence/usePlaybackSequence'
import { usePlaybackSpeed } from '@/playback/sequence/usePlaybackSpeed'
import type { SubtitleMode } from '@/playback/subtitles/SubtitlePanel'
import type { SubtitleSelection } from '@/playback/subtitles/subtitleSelection'
import type { SubtitleFrame } from '@/playback/subtitles/useSubtitleFrame'
import { useSubtitlePlayback } from '@/playback/subtitles/useSubtitlePlayback'
import { useStableActions } from '@/ui/useStableActions'
import type { LearningFlowScreenProps } from './LearningFlowScreenProps'
import { useStepHints } from './useStepHints'
import { useCounter, useStepOverlays } from './useStepOverlays'

export type ClipStep = ReturnType<typeof useClipStep>

/**
 * Both constants keep one identity. A fresh array as the default would make the memos of the
 * transcript and its key run again on every render.
 */
const NOTHING_STALE: readonly string[] = []
const NO_TRANSCRIPT = { targetText: '', tokens: [] }

/** Drives the playback and subtitle services of one clip page, and decides when its video pauses. */
export function useClipStep(props: LearningFlowScreenProps) {
  const { step, spaceId, userId, active = true, visible = true, moving = false } = props
  const { mediaError, contentWithdrawn = false, contentUnavailable = false } = props
  const { clip, stepId } = step
  const { clipId } = clip
  const isShown = active && visible
  const hasContent = !contentWithdrawn && !contentUnavailable

  const overlays = useStepOverlays(clipId)
  const subtitles = useStepSubtitles(props, { isShown, editing: overlays.editing })
  const { transcript, lookup } = subtitles
  const { sheetOpen, assistantOpen, targetOpen, editing } = overlays
  // The sheet isn't drawn without a transcript, so the flag alone must not count as a cover: the
  // video would pause with nothing over it.
  const expanded = overlays.expanded && transcript !== undefined
  // The window editor is the one overlay under which the clip goes on.
  const isCovered = sheetOpen || assistantOpen || targetOpen || expanded || lookup.paused
  // Unlike isCovered this includes the editor, which still holds back the hints and is reported to
  // the owner.
  const overlayOpen = active && (isCovered || editing)

  // The sequence follows the delivered media and gets this window. The speed is given the
  // transcript, and so takes the clip's own times.
  const played = props.playbackWindow ?? {
    startMs: clip.playbackStartMs,
    endMs: clip.playbackEndMs,
  }
  const feedback = usePlaybackFeedback({
    clipId,
    active: isShown && !moving,
    failure: mediaError,
    retry: props.onRetryMedia,
  })
  const speed = usePlaybackSpeed({
    owner: userId ?? 'guest',
    clipId,
    active: isShown,
    transcript,
    startMs: clip.playbackStartMs,
    endMs: clip.playbackEndMs,
  })
  const sequence = usePlaybackSequence({
    ...played,
    scope: `${stepId}:${clipId}`,
    active: active && hasContent,
    visible,
    moving,
    overlayOpen,
    hasError: !!mediaError,
    target: step.target,
    rawTranscript: clip.transcript,
    subtitleTranscript: transcript,
    onClipEnded: props.onPlaybackEnded,
  })
  // The editor doesn't stop the clock, since the clip plays on under it.
  useListeningClock(userId, spaceId, isShown && !isCovered && !mediaError)
  const hints = useStepHints({
    active: isShown,
    scopeKey: stepId,
    blocked: moving || overlayOpen || !!mediaError || !hasContent,
    hasSiblings: useHorizontalBrowse().total > 1,
    hasTranscript: transcript !== undefined,
    hasVisibleSubtitles: subtitles.mode !== 'none',
  })
  useOwnerReports(props, { overlayOpen, isShown })

  // Positions come many times a second. Only the editor draws them.
  const position = useRef<number>(undefined)
  const [playheadMs, setPlayheadMs] = useState<number>()
  // Cleared before the new clip is painted, so that the last position of the old one isn't taken
  // for a place in the new transcript.
  useLayoutEffect(() => {
    position.current = undefined
  }, [spaceId, clipId])
  /** From the time of the played media to that of the transcript. */
  const offsetMs = props.playbackWindow
    ? (clip.playbackStartMs ?? 0) - props.playbackWindow.startMs
    : 0
  // Requests are counted rather than held as flags, so a second one is a change too and is
  // noticed.
  const [pauseRequest, requestPause] = useCounter()
  const [resumeRequest, requestResume] = useCounter()

  const { selectWord } = useStableActions({
    selectWord(selection: SubtitleSelection) {
      // A tap on a word proves that the gesture is known, even if its hint was never shown. This
      // comes before the account check, so it holds for a guest too.
      if (hints.activeHint === 'subtitle-tap') hints.dismissHint('subtitle-tap')
      else void markFeedHintLearned('subtitle-tap')
      if (props.onRequireAccount) props.onRequireAccount()
      else lookup.select(selection)
    },
  })

  // onSelectWord is undefined when words can't be looked up. A guest gets it regardless, because
  // the tap then leads to onRequireAccount and needs no lookup.
  return {
    overlays,
    subtitles,
    feedback,
    speed,
    sequence,
    hints,
    played,
    offsetMs,
    position,
    playheadMs,
    pauseRequest,
    requestPause,
    resumeRequest,
    requestResume,
    isShown,
    /** Shown, and at rest. */
    isSettled: isShown && !moving,
    paused: !visible || isCovered || sequence.videoPaused,
    source: contentUnavailable ? undefined : clip.playbackUri,
    onSelectWord: props.onRequireAccount || subtitles.canLookUp ? selectWord : undefined,
    onPosition(positionMs: number): void {
      // The ref and the subtitles get transcript time, the sequence and the editor's playhead
      // media time. With a clip start of 10000 and a window start of 1000 the offset is 9000, so
      // position 1500 is stored as 10500 while the sequence hears 1500.
      position.current = positionMs + offsetMs
      subtitles.playback.onPosition(positionMs + offsetMs)
      sequence.onVideoPosition(positionMs)
      if (editing) setPlayheadMs(positionMs)
    },
  }
}

function useStepSubtitles(
  props: LearningFlowScreenProps,
  { isShown, editing }: { isShown: boolean; editing: boolean },
) {
  const { spaceId, staleResources = NOTHING_STALE, readOnly = false } = props
  const { clip } = props.step
  const { clipId, resourceVersions, transcript: raw } = clip
  const [chosenMode, chooseMode] = useState<SubtitleMode>('bilingual')
  const [frame, setFrame] = useState<SubtitleFrame | null>(null)
  // While a clip is trimmed its subtitle has to be seen, to tell where the sentence lies.
  const mode = editing && chosenMode === 'none' ? 'bilingual' : chosenMode
  const areShown = isShown && mode !== 'none'

  const transcript = useMemo(
    () => (staleResources.length === 0 ? raw : readableTranscript(raw, staleResources)),
    [raw, staleResources],
  )
  const canLookUp = transcript !== undefined && !lookupResourcesStale(staleResources)
  // Compared as text, equal content in new objects keeps its key, and the lookup sees a change
  // only when the content differs.
  const contentKey = useMemo(
    () => JSON.stringify([transcript, resourceVersions, staleResources]),
    [transcript, resourceVersions, staleResources],
  )
  const lookup = useSubtitleLookup({
    spaceId,
    clipId,
    contentKey,
    enabled: !props.onRequireAccount && canLookUp && areShown,
    readOnly,
  })
  // The source and its bounds belong to the scope, so the same clip with another window starts a
  // new one.
  const media = [clip.playbackUri, clip.playbackStartMs, clip.playbackEndMs]
  const playback = useSubtitlePlayback({
    scope: JSON.stringify([spaceId, clipId, ...media]),
    transcript: transcript ?? NO_TRANSCRIPT,
    enabled: transcript !== undefined && !props.contentUnavailable && areShown,
  })
  return { transcript, mode, chosenMode, chooseMode, frame, setFrame, canLookUp, lookup, playback }
}

function useOwnerReports(
  props: LearningFlowScreenProps,
  { overlayOpen, isShown }: { overlayOpen: boolean; isShown: boolean },
): void {
  const { onOverlayVisibilityChange, onUnavailableDisplayed, contentWithdrawn, mediaError } = props
  useLayoutEffect(() => {
    onOverlayVisibilityChange?.(overlayOpen)
    // Also runs on unmount, so the owner isn't left believing that an overlay of a vanished page
    // is open.
    return () => onOverlayVisibilityChange?.(false)
  }, [overlayOpen, onOverlayVisibilityChange])
  useEffect(() => {
    // May report one failure again, for instance when the page is hidden and then shown once more.
    if (isShown && (contentWithdrawn || mediaError)) onUnavailableDisplayed?.()
  }, [isShown, contentWithdrawn, mediaError, onUnavailableDisplayed])
}
