import { useState } from 'react'
import { View } from 'react-native'
import { useFeedHintJourney } from '@/feed/hints/feedHintJourney'
import { SubtitleTapWhisper, VerticalSwipeWhisper } from '@/feed/hints/whispers'
import { RetryNotice } from '@/feed/pager/RetryNotice'
import { SubtitleLookupOverlayController } from '@/playback/lookup/SubtitleLookupOverlayController'
import { PlaybackSubtitlePanel } from '@/playback/subtitles/PlaybackSubtitlePanel'
import { SubtitleExpandedSheet } from '@/playback/subtitles/SubtitleExpandedSheet'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { cn } from '@/ui/classNames'
import { ClipLightBackdrop, useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { useStableActions } from '@/ui/useStableActions'
import type { ClipStep } from './useClipStep'

type StepSubtitlesProps = {
  view: ClipStep
  /** Why the learner's progress couldn't be stored. */
  saveError?: string | null
  onRetrySave?: () => void
}

/** What stands under the video: the subtitles, and the notice and hints that go with them. */
export function StepSubtitles({ view, saveError, onRetrySave }: StepSubtitlesProps) {
  const { editing } = view.overlays
  const hint = editing ? null : view.hints.activeHint
  // Over a portrait clip the block has no upper edge to reach, and leaves room for the hint below.
  const fills = useClipLightBackdrop() && !editing
  const keepsHintRoom = useSwipeHintRoom()
  return (
    <View
      className={cn(
        'pointer-events-box-none min-h-0 gap-2',
        fills ? 'flex-1' : 'shrink',
        !fills && !editing && 'pb-5',
        fills && keepsHintRoom && 'pb-6.5',
      )}
    >
      {!!saveError && <RetryNotice message={saveError} onRetry={onRetrySave} />}
      {hint === 'subtitle-tap' && (
        <SubtitleTapWhisper onDismiss={() => view.hints.dismissHint('subtitle-tap')} />
      )}
      {/* The editor's dock lifts the subtitles over the picture, where they need their own ground. */}
      <ClipLightBackdrop value={fills}>
        <Panel view={view} hinted={hint === 'subtitle-tap'} />
      </ClipLightBackdrop>
      {hint === 'vertical-swipe' && (
        <View
          className={cn(
            'pointer-events-none absolute inset-x-0',
            fills ? 'bottom-2' : 'bottom-0.5',
          )}
        >
          <VerticalSwipeWhisper />
        </View>
      )}
    </View>
  )
}

/**
 * Whether the page leaves room for the hint below the subtitles. It does so from its start, and to its
 * end even if the swipe is learned meanwhile: the subtitles would change their size.
 */
function useSwipeHintRoom(): boolean {
  const { learned } = useFeedHintJourney()
  const [isKept, setIsKept] = useState(false)
  if (!learned['vertical-swipe'] && !isKept) setIsKept(true)
  return isKept
}

function Panel({ view, hinted }: { view: ClipStep; hinted: boolean }) {
  const { subtitles, sequence, overlays } = view
  const { transcript, mode, playback } = subtitles
  const { speak, expand } = useStableActions({
    speak() {
      view.requestResume()
      sequence.toggleSentenceSpeech()
    },
    expand: () => overlays.setExpanded(true),
  })
  if (!transcript) return <AwaitingIndicator media active={view.isShown && mode !== 'none'} />
  const forLearners = {
    autoFit: true,
    hintSubtitleTap: hinted,
    onExpand: expand,
    onSpeakSentence: sequence.canPlaySentence ? speak : undefined,
  }
  return (
    <PlaybackSubtitlePanel
      {...selectable(view)}
      {...(!overlays.editing && forLearners)}
      transcript={transcript}
      playback={playback}
      audioHighlight={sequence.subtitleHighlight}
    />
  )
}

/** The whole of a long sentence, and the card of a tapped word. */
export function StepSubtitleOverlays({ clipId, view }: { clipId: string; view: ClipStep }) {
  const { overlays } = view
  const { transcript, lookup, frame } = view.subtitles
  const collapse = () => overlays.setExpanded(false)
  const explain = () => {
    collapse()
    overlays.requestAssistant()
  }
  return (
    <>
      {overlays.expanded && transcript && (
        <SubtitleExpandedSheet
          {...selectable(view)}
          transcript={transcript}
          onClose={collapse}
          onExplain={explain}
        />
      )}
      <SubtitleLookupOverlayController
        key={lookup.scope}
        state={lookup.state}
        subtitleFrame={frame}
        observedClip={view.isShown ? clipId : undefined}
        onOpenDictionary={lookup.openDictionary}
        onClose={lookup.close}
        onRetry={lookup.retry}
      />
    </>
  )
}

const selectable = ({ subtitles, onSelectWord }: ClipStep) => ({
  mode: subtitles.mode,
  selectedKey: subtitles.lookup.selectedKey,
  focusedKey: subtitles.lookup.focusedKey,
  onFrameChange: subtitles.setFrame,
  onSelect: onSelectWord,
})
