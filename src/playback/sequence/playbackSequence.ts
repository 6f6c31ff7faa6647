import { isRecord } from '@/lib/valueChecks'

/** What is played around a clip. */
export type SequencePreference = {
  /** The clip alone, with the sentence in standard pronunciation, or with the word before that. */
  mode: SequenceMode
  /** Whether to start over after the clip was compared with the speech. */
  repeatLoop: boolean
}

export type SequenceMode = 'clip' | 'contrast' | 'word_first'
export type SequenceStage = 'clip_loop' | 'clip_first' | 'word_tts' | 'sentence_tts' | 'clip_verify'

export const DEFAULT_PLAYBACK_SEQUENCE: SequencePreference = Object.freeze({
  mode: 'clip',
  repeatLoop: true,
})

export const PLAYBACK_SEQUENCE_TIMING = Object.freeze({
  afterWordMs: 280,
  afterClipMs: 350,
  afterSentenceMs: 380,
  verifyBannerMs: 1200,
  noticeMs: 2600,
  loadingCueDelayMs: 250,
  autoLoadTimeoutMs: 4500,
  /** The learner has asked, and waits longer than a clip that plays by itself. */
  manualLoadTimeoutMs: 6500,
  minPlaybackWatchdogMs: 8000,
  /** How long nothing of a kind is spoken by itself after it failed. */
  failureCooldownMs: 15_000,
  estimatedMsPerMora: 165,
  minSentenceDurationMs: 1100,
  minSentenceMoras: 1,
})

export function initialSequenceStage(
  mode: SequenceMode,
  { canSpeakWord }: { canSpeakWord: boolean },
): SequenceStage {
  if (mode === 'clip') return 'clip_loop'
  return mode === 'word_first' && canSpeakWord ? 'word_tts' : 'clip_first'
}

/** What follows when the clip has played to its end. */
export function nextStageAfterClipLoop(
  { mode, repeatLoop }: SequencePreference,
  stage: SequenceStage,
  { canSpeakSentence, canSpeakWord = false }: { canSpeakSentence: boolean; canSpeakWord?: boolean },
): SequenceStage {
  const word = mode === 'word_first' && canSpeakWord ? 'word_tts' : undefined
  const sentence = canSpeakSentence ? 'sentence_tts' : undefined
  if (mode === 'clip') return 'clip_loop'
  if (stage === 'clip_first') return sentence ?? (repeatLoop && word ? word : 'clip_loop')
  const startsOver = repeatLoop && (stage === 'clip_verify' || stage === 'clip_loop')
  return startsOver ? (word ?? sentence ?? 'clip_loop') : 'clip_loop'
}

/** When to give up on speech that never reports its end. */
export function playbackWatchdogMs(estimatedDurationMs: number): number {
  const { minPlaybackWatchdogMs } = PLAYBACK_SEQUENCE_TIMING
  return Math.max(minPlaybackWatchdogMs, 4000 + Math.round(estimatedDurationMs * 2.5))
}

export function decodeSequencePreference(value: unknown): SequencePreference {
  if (isRecord(value)) {
    const { mode, repeatLoop } = value
    if (isMode(mode) && typeof repeatLoop === 'boolean') return { mode, repeatLoop }
  }
  throw new Error('Invalid playback sequence preference.')
}

function isMode(value: unknown): value is SequenceMode {
  return value === 'clip' || value === 'contrast' || value === 'word_first'
}
