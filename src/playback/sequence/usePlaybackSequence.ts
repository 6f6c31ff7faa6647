import { useEffect, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import type { LearningStep } from '@/learning/session/LearningStep'
import { identityOfTarget } from '@/lib/ids/publicIds'
import { SPEECH_LANGUAGE, type SpeechRequest } from '@/media/speech/speechRequest'
import type { AudioHighlight } from '@/playback/subtitles/SubtitlePanel'
import { extractSentenceSpeechPlan, type SentenceSpeechPlan } from './sentenceSpeechPlan'
import { isSpeechStage, SequenceRunner, type SequencePage } from './SequenceRunner'
import { useSequencePreference } from './useSequencePreference'

export type PlaybackSequenceInputs = {
  /** The step and its clip. */
  scope: string
  active: boolean
  visible: boolean
  moving: boolean
  overlayOpen: boolean
  hasError: boolean
  target: LearningStep['target']
  rawTranscript?: ClipTranscript
  subtitleTranscript?: ClipTranscript
  startMs?: number
  endMs?: number
  /** At the end of every pass. */
  onClipEnded?: () => void
}

const NO_HIGHLIGHT: AudioHighlight = Object.freeze({
  mode: 'normal',
  tokenIds: null,
  loading: false,
})

/** What is heard on a clip page, pass by pass, and what the page shows of it. */
export function usePlaybackSequence(inputs: PlaybackSequenceInputs) {
  const { scope, rawTranscript, subtitleTranscript, startMs, endMs } = inputs
  const preference = useSequencePreference()
  const { mode, repeatLoop } = preference
  const plan = useMemo(
    () => extractSentenceSpeechPlan(rawTranscript, subtitleTranscript),
    [rawTranscript, subtitleTranscript],
  )
  const live = inputs.active && inputs.visible
  const page: SequencePage = {
    scope,
    mode,
    repeatLoop,
    live,
    plan,
    startMs,
    endMs,
    gateOpen: live && !inputs.moving && !inputs.overlayOpen && !inputs.hasError,
    word: wordRequest(inputs.target, scope),
    sentence: sentenceRequest(plan, scope),
  }

  const [runner] = useState(() => new SequenceRunner(page))
  useLayoutEffect(() => runner.start(), [runner])
  useLayoutEffect(() => runner.update(page))
  const speaksByItself = live && mode !== 'clip' && plan.eligible
  useEffect(() => {
    if (speaksByItself) runner.preloadSentence()
  }, [runner, speaksByItself, mode, scope, plan])

  const state = useSyncExternalStore(runner.subscribe, runner.getSnapshot)
  const { loadingSpeech: loading, showVerifyCue, notice } = state
  const shown = state.pendingStart ? 'clip_loop' : state.stage
  const videoPaused = isSpeechStage(shown)
  const progress = mode === 'clip' || videoPaused ? null : state.clipProgress
  const subtitleHighlight: AudioHighlight =
    shown === 'sentence_tts'
      ? { mode: 'spotlight', tokenIds: state.spokenIds, loading }
      : NO_HIGHLIGHT

  return {
    ...preference,
    stage: state.stage,
    canPlaySentence: page.sentence !== undefined,
    videoPaused,
    targetSpeaking: shown === 'word_tts' && !loading,
    videoVisual: { showVerifyCue, progress, notice, loading },
    subtitleHighlight,
    onVideoLoop(): void {
      inputs.onClipEnded?.()
      runner.onPassEnded()
    },
    onVideoPosition: runner.onVideoPosition,
    onUserPauseTap: runner.onUserPauseTap,
    playWordOnce: runner.playWordOnce,
    playSentenceOnce: runner.playSentenceOnce,
    toggleSentenceSpeech: runner.toggleSentenceSpeech,
  }
}

const RECORDED_ONLY = { language: SPEECH_LANGUAGE, noSystemFallback: true }

function wordRequest(target: LearningStep['target'], scope: string): SpeechRequest | undefined {
  const text = target.writtenForm.trim()
  if (!text) return undefined
  const identityId = identityOfTarget(target.targetId) ?? undefined
  const reading = target.reading || undefined
  return { ...RECORDED_ONLY, text, reading, identityId, context: `feed-word:${scope}` }
}

function sentenceRequest(plan: SentenceSpeechPlan, scope: string): SpeechRequest | undefined {
  const { text, reading } = plan
  if (!text) return undefined
  return { ...RECORDED_ONLY, text, reading, lazyOnly: true, context: `feed-sentence:${scope}` }
}
