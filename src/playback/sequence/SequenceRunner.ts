import type { SourceText } from '@/i18n/translator'
import { errorText } from '@/lib/errors/errorText'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import { SpeechPlayer } from '@/media/speech/SpeechPlayer'
import type { SpeechRequest } from '@/media/speech/speechRequest'
import { preloadSpeech, speechSource } from '@/media/speech/speechSource'
import {
  initialSequenceStage,
  nextStageAfterClipLoop,
  PLAYBACK_SEQUENCE_TIMING as TIMING,
  playbackWatchdogMs,
  type SequencePreference,
  type SequenceStage,
} from './playbackSequence'
import { activeSpeechTokenIds, type SentenceSpeechPlan } from './sentenceSpeechPlan'

const LOAD_TIMED_OUT = '标准发音加载超时，已播原片'
const UNAVAILABLE = '标准发音暂不可用，已播原片'
const SWEEP = { first: 0.04, last: 0.98, stepMs: 50 }
const LEAST_PROGRESS_STEP = 0.02

type SpeechKind = 'word' | 'sentence'

/** The clip page, as the sequence needs to know it. */
export type SequencePage = SequencePreference & {
  scope: string
  /** The learner is on this page. */
  live: boolean
  /** The learner is on this page, and nothing moves, covers the clip or has failed. */
  gateOpen: boolean
  word: SpeechRequest | undefined
  sentence: SpeechRequest | undefined
  plan: SentenceSpeechPlan
  startMs: number | undefined
  endMs: number | undefined
}

export type SequenceState = {
  stage: SequenceStage
  /** The first stage waits for the gate to open. */
  pendingStart: boolean
  loadingSpeech: boolean
  showVerifyCue: boolean
  notice: SourceText | null
  /** The word of the sentence that is being spoken. */
  spokenIds: readonly string[]
  clipProgress: number | null
}

const NOTHING_SPOKEN: readonly string[] = Object.freeze([])
const QUIET = { loadingSpeech: false, showVerifyCue: false, spokenIds: NOTHING_SPOKEN }
const AT_START = { ...QUIET, pendingStart: true, notice: null, clipProgress: null }

export const isSpeechStage = (stage: SequenceStage) =>
  stage === 'word_tts' || stage === 'sentence_tts'

/** Takes one clip page through its stages: the clip, the word, the sentence, the clip again. */
export class SequenceRunner {
  readonly #store = createSnapshotStore<SequenceState>({ ...AT_START, stage: 'clip_loop' })
  readonly #player = new SpeechPlayer()
  #page: SequencePage
  /** The timers of what is under way. An interruption replaces it, and so outdates late results. */
  #attempt = createTimers()
  #noticeTimer: ReturnType<typeof setTimeout> | undefined
  #sessionKey: string | undefined
  #health = freshHealth()

  readonly getSnapshot = this.#store.getSnapshot
  readonly subscribe = this.#store.subscribe

  constructor(page: SequencePage) {
    this.#page = page
  }

  start(): () => void {
    const stopPlayer = this.#player.start()
    return () => {
      this.#interrupt()
      clearTimeout(this.#noticeTimer)
      this.#sessionKey = undefined
      stopPlayer()
    }
  }

  update(page: SequencePage): void {
    const gateMoved = page.gateOpen !== this.#page.gateOpen
    const sessionKey = page.live ? `${page.scope}:${page.mode}` : ''
    this.#page = page
    if (sessionKey !== this.#sessionKey) this.#restart(sessionKey)
    else if (!gateMoved) return
    if (page.gateOpen) {
      this.#set({ pendingStart: false })
      if (this.#stage === 'word_tts') this.#speak('word', 'clip_first')
    } else {
      this.#interrupt()
      this.#set(QUIET)
    }
  }

  preloadSentence(): void {
    const { sentence, scope } = this.#page
    if (!sentence) return
    preloadSpeech(sentence).then(
      () => this.#markReady('sentence', scope),
      () => {},
    )
  }

  onPassEnded(): void {
    const { gateOpen, word, sentence, plan } = this.#page
    if (!gateOpen || isSpeechStage(this.#stage)) return
    const stage = nextStageAfterClipLoop(this.#page, this.#stage, {
      canSpeakSentence: plan.eligible && sentence !== undefined,
      canSpeakWord: word !== undefined,
    })
    if (!isSpeechStage(stage)) return this.#set({ stage })

    const kind = stage === 'word_tts' ? 'word' : 'sentence'
    const { ready, retryAt } = this.#health[kind]
    if (!ready && Date.now() < retryAt) {
      return this.#set({ ...QUIET, stage: kind === 'word' ? 'clip_first' : 'clip_loop' })
    }
    this.#interrupt()
    this.#set({ ...QUIET, stage })
    this.#attempt.after(TIMING.afterClipMs, () =>
      this.#speak(kind, kind === 'word' ? 'clip_first' : 'clip_verify'),
    )
  }

  readonly onVideoPosition = (positionMs: number): void => {
    const { mode, startMs, endMs } = this.#page
    if (mode === 'clip' || startMs === undefined || endMs === undefined || endMs <= startMs) return
    const clipProgress = Math.min(1, Math.max(0, (positionMs - startMs) / (endMs - startMs)))
    const shown = this.getSnapshot().clipProgress
    if (shown === null || Math.abs(clipProgress - shown) >= LEAST_PROGRESS_STEP) {
      this.#set({ clipProgress })
    }
  }

  /** A tap on the clip skips the speech. */
  readonly onUserPauseTap = (): void => {
    if (!isSpeechStage(this.#stage)) return
    const stage = this.#orLoop(this.#stage === 'word_tts' ? 'clip_first' : 'clip_verify')
    this.#interrupt()
    this.#set({ ...QUIET, stage })
  }

  readonly playWordOnce = (): void => {
    if (!this.#page.gateOpen || !this.#page.word) return
    this.#set({ ...QUIET, stage: 'word_tts' })
    this.#speak('word', 'clip_loop', { askedFor: true })
  }

  readonly playSentenceOnce = (): void => {
    if (!this.#page.sentence) return
    this.#set({ ...QUIET, stage: 'sentence_tts', pendingStart: false })
    this.#speak('sentence', this.#orLoop('clip_verify'), { askedFor: true })
  }

  readonly toggleSentenceSpeech = (): void =>
    this.#stage === 'sentence_tts' ? this.onUserPauseTap() : this.playSentenceOnce()

  get #stage(): SequenceStage {
    return this.getSnapshot().stage
  }

  #orLoop(stage: SequenceStage): SequenceStage {
    return this.#page.mode === 'clip' ? 'clip_loop' : stage
  }

  /** While the gate is closed, the page shows no speech. */
  #set(change: Partial<SequenceState>): void {
    const next = { ...this.getSnapshot(), ...change }
    const showsSpeech = isSpeechStage(next.stage) || next.loadingSpeech || next.spokenIds.length > 0
    const isShut = !this.#page.gateOpen && !next.pendingStart && showsSpeech
    const state = isShut ? { ...next, ...QUIET, stage: this.#orLoop('clip_first') } : next
    if (state.stage !== this.#stage) debugLog('playback', 'sequence_stage', { stage: state.stage })
    this.#store.update(state)
  }

  #restart(sessionKey: string): void {
    const { live, mode, word } = this.#page
    this.#interrupt()
    clearTimeout(this.#noticeTimer)
    this.#sessionKey = sessionKey
    this.#health = freshHealth()
    const first = initialSequenceStage(mode, { canSpeakWord: word !== undefined })
    this.#set({ ...AT_START, stage: live ? first : 'clip_loop' })
  }

  #interrupt(): void {
    this.#attempt.cancel()
    this.#attempt = createTimers()
    this.#player.stop()
  }

  #enter(stage: SequenceStage): void {
    const showVerifyCue = stage === 'clip_verify'
    this.#set({ ...QUIET, stage, showVerifyCue, clipProgress: 0 })
    if (showVerifyCue) {
      this.#attempt.after(TIMING.verifyBannerMs, () => this.#set({ showVerifyCue: false }))
    }
  }

  #speak(kind: SpeechKind, next: SequenceStage, { askedFor = false } = {}): void {
    const { scope, [kind]: request } = this.#page
    if (!request) return this.#enter(next)
    this.#interrupt()
    const attempt = this.#attempt
    const fail = (event: string, error?: unknown) => {
      if (attempt !== this.#attempt) return
      debugFail('playback', `sequence_${kind}_${event}`, { scope, reason: errorText(error) })
      this.#health[kind].retryAt = Date.now() + TIMING.failureCooldownMs
      this.#interrupt()
      this.#notify(event === 'load_timeout' ? LOAD_TIMED_OUT : UNAVAILABLE)
      this.#enter(next)
    }

    attempt.after(TIMING.loadingCueDelayMs, () => this.#set({ loadingSpeech: true }))
    attempt.after(askedFor ? TIMING.manualLoadTimeoutMs : TIMING.autoLoadTimeoutMs, () =>
      fail('load_timeout'),
    )
    speechSource({ ...request, bypassBackoff: askedFor }).then(
      (uri) => {
        this.#markReady(kind, scope)
        if (attempt !== this.#attempt) return
        attempt.cancel()
        this.#play(kind, { uri, context: request.context }, { next, fail })
      },
      (error: unknown) => fail('resolve_failed', error),
    )
  }

  #play(
    kind: SpeechKind,
    sound: { uri: string; context?: string },
    { next, fail }: { next: SequenceStage; fail: (event: string, error?: unknown) => void },
  ): void {
    const attempt = this.#attempt
    const isWord = kind === 'word'
    this.#set({ loadingSpeech: false })
    if (!isWord) this.#sweep(Date.now())
    attempt.after(playbackWatchdogMs(isWord ? 0 : this.#page.plan.estimatedDurationMs), () =>
      fail('playback_timeout'),
    )
    this.#player.play(sound, (error) => {
      if (error) return fail('audio_failed', error)
      if (attempt !== this.#attempt) return
      attempt.cancel()
      this.#set({ spokenIds: NOTHING_SPOKEN })
      attempt.after(isWord ? TIMING.afterWordMs : TIMING.afterSentenceMs, () => this.#enter(next))
    })
  }

  /** A recording has no timings, so the words light up by how long they should take. */
  #sweep(startedAt: number): void {
    const { speechSpans, estimatedDurationMs } = this.#page.plan
    const elapsed = (Date.now() - startedAt) / estimatedDurationMs
    const progress = Math.min(SWEEP.last, Math.max(SWEEP.first, elapsed))
    this.#set({ spokenIds: activeSpeechTokenIds(speechSpans, progress) })
    if (speechSpans.length > 0) this.#attempt.after(SWEEP.stepMs, () => this.#sweep(startedAt))
  }

  #markReady(kind: SpeechKind, scope: string): void {
    if (scope === this.#page.scope) this.#health[kind] = { ready: true, retryAt: 0 }
  }

  #notify(notice: SourceText): void {
    clearTimeout(this.#noticeTimer)
    this.#set({ notice })
    this.#noticeTimer = setTimeout(() => this.#set({ notice: null }), TIMING.noticeMs)
  }
}

/** Speech that has failed is left alone until `retryAt`, unless its recording is known to be there. */
const freshHealth = () => ({
  word: { ready: false, retryAt: 0 },
  sentence: { ready: false, retryAt: 0 },
})

function createTimers() {
  const pending: ReturnType<typeof setTimeout>[] = []
  return {
    after: (ms: number, run: () => void): void => void pending.push(setTimeout(run, ms)),
    cancel(): void {
      for (const timer of pending.splice(0)) clearTimeout(timer)
    },
  }
}
