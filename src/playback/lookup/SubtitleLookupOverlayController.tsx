/*
 * Mounts the card of a looked-up word inside its overlay and supplies it with speech, copying and
 * a haptic tick. The overlay passes a state to its render function, and the card draws that one,
 * while speech and haptics follow the state from the props. Closing the lookup unmounts all of it,
 * which also stops the speech.
 */
import { useEffect, useState } from 'react'
import { t } from '@/i18n/translator'
import { preloadSpeech } from '@/media/speech/speechSource'
import { useWordSpeech } from '@/media/speech/useWordSpeech'
import { clipboard } from '@/platform/clipboard'
import type { SubtitleFrame } from '@/playback/subtitles/useSubtitleFrame'
import { useHapticScope } from '@/ui/haptics'
import { usePresentNotice } from '@/ui/toasts/statusToasts'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { OpenLookupState, SubtitleLookupState } from './SubtitleLookupState'
import { WordExplanationCard } from './WordExplanationCard'
import { WordExplanationOverlay } from './WordExplanationOverlay'

const { copyNoticeMs } = nativeVisualTokens.subtitleLookup

export type SubtitleLookupOverlayControllerProps = {
  state: SubtitleLookupState
  observedClip?: string
  subtitleFrame: SubtitleFrame | null
  onClose: () => void
  onRetry: () => void
  onOpenDictionary: (identityId: string) => void
}

/** The card of a tapped word over its clip. */
export function SubtitleLookupOverlayController(props: SubtitleLookupOverlayControllerProps) {
  // The hooks of `OpenLookup` need a selection, so they live in a component that exists only while
  // the lookup is open.
  return props.state.status === 'closed' ? null : <OpenLookup {...props} state={props.state} />
}

function OpenLookup(props: SubtitleLookupOverlayControllerProps & { state: OpenLookupState }) {
  const speech = useLookupSpeech(props.state)
  useSelectionHaptic(props.state.selection.key)
  const present = usePresentNotice()
  const copy = async (text: string) => {
    // The notice waits for the copy to succeed. A rejected copy is swallowed where `copy` is
    // called, and no notice appears.
    await clipboard.copy(text)
    present({ label: t('已复制'), duration: copyNoticeMs })
  }
  return (
    <WordExplanationOverlay {...props}>
      {(state) => (
        <WordExplanationCard
          {...props}
          {...speech}
          state={state}
          onCopy={(text) => void copy(text).catch(() => {})}
        />
      )}
    </WordExplanationOverlay>
  )
}

/** Speech and its failure belong to what the card shows, and end when that changes. */
function useLookupSpeech(state: OpenLookupState) {
  const { selection, dictionaryIdentityId: identityId } = state
  const { key, literal: text } = selection
  // The explanation's reading wins over the selection's own, and both preloading and speaking use
  // the result.
  const reading = selection.explanation?.reading ?? selection.reading
  useEffect(() => {
    if (text) preloadSpeech({ text, reading, identityId }).catch(() => {})
  }, [text, reading, identityId])

  // Compared as text, so an equal state in a new object neither stops the speech nor clears its
  // error.
  const shown = JSON.stringify(state)
  const [failure, setFailure] = useState<{ shown: string; message: string | null }>()
  // Clearing during render keeps an old message from being painted with new content. It also drops
  // a failure that was recorded under an earlier state.
  if (failure && failure.shown !== shown) setFailure(undefined)
  const { speakText, stop, speaking, loading } = useWordSpeech((message) =>
    setFailure({ shown, message }),
  )
  // The cleanup stops the speech whenever the shown content changes, and on unmounting.
  useEffect(() => stop, [stop, shown])

  return {
    speaking: speaking === key,
    loadingSpeech: loading === key,
    speechError: failure?.message,
    onSpeak(): void {
      // A press on a word that is being spoken or loaded stops it; otherwise it starts this word.
      if ((speaking ?? loading) === key) stop()
      else speakText(text, key, { identityId: identityId ?? null, reading })
    },
  }
}

/** A frame later, so that it is felt together with the card. */
function useSelectionHaptic(selectionKey: string): void {
  const haptics = useHapticScope()
  useEffect(() => {
    const feedback = haptics.capture()
    const frame = requestAnimationFrame(() => feedback.emit('action', 'lookup'))
    return () => cancelAnimationFrame(frame)
  }, [haptics, selectionKey])
}
