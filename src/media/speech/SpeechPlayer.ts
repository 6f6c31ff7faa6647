import type { SourceText } from '@/i18n/translator'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { appState } from '@/platform/app-state'
import { audio } from '@/platform/audio'
import { systemSpeech } from '@/platform/system-speech'
import { prepareKana } from './kanaAudio'
import { canPreferLazyPronunciation } from './lazyPronunciationEligibility'
import { retainSpeech } from './speechCache'
import { SPEECH_LANGUAGE, type PlayableSpeech, type SpeechRequest } from './speechRequest'
import { knownRecording, SPEECH_UNAVAILABLE, speechSource } from './speechSource'
import { speechText } from './speechText'
import { traceSpeech } from './speechTrace'

// How long a recording may take before the voice of the device speaks instead.
const SPEECH_FALLBACK_MS = 1500
const CONTEXT_SPEECH_FALLBACK_MS = 4500
const LAZY_SPEECH_FALLBACK_MS = 12_000

/** Called once for each request: with an error when it failed, without one however else it ended. */
export type SpeechCompletion = (error?: Error) => void

type SpeechState = { status: 'idle' | 'loading' | 'playing'; error?: SourceText }

/** One request, from its start to its end. */
type Turn = {
  request: PlayableSpeech
  onDone: SpeechCompletion | undefined
  voice: 'recording' | 'system'
  fallbackTimer?: ReturnType<typeof setTimeout>
  /** Called when its voice falls silent, to stop or release what it used. */
  held: (() => void)[]
}

/** The one player of the application that is speaking. */
let speaker: SpeechPlayer | undefined
/** Starts and stops of the device's voice, one after the other. */
let systemSpeechSteps: Promise<unknown> = Promise.resolve()

/** Speaks for one screen: a recording where there is one, else in the voice of the device. */
export class SpeechPlayer {
  readonly #store = createSnapshotStore<SpeechState>({ status: 'idle' })
  #turn: Turn | undefined
  #started = false

  readonly getSnapshot = this.#store.getSnapshot
  readonly subscribe = this.#store.subscribe

  /** The player speaks only until the returned function is called, and only in the foreground. */
  start(): () => void {
    this.#started = true
    const unsubscribe = appState.subscribe((state) => state !== 'active' && this.stop())
    return () => {
      this.#started = false
      unsubscribe()
      this.stop()
    }
  }

  readonly play = (request: PlayableSpeech, onDone?: SpeechCompletion): void => {
    if (!this.#started || appState.current() !== 'active') return onDone?.()
    speaker?.stop()
    // Its callback may have started another sound, whose own callback runs only once this has begun.
    const displaced = speaker && speaker.#end()
    this.#begin({ request, onDone, voice: 'recording', held: [] })
    displaced?.onDone?.()
  }

  readonly stop = (): void => this.#end()?.onDone?.()

  #begin(turn: Turn): void {
    this.#turn = turn
    setSpeaker(this)
    traceSpeech(turn.request, 'requested')
    this.#store.update({ status: 'loading', error: undefined })
    if (allowsSystemSpeech(turn.request)) {
      turn.fallbackTimer = setTimeout(() => this.#fallBack(turn), fallbackWaitMs(turn.request))
    }
    this.#playRecording(turn).catch(() => this.#fallBack(turn))
  }

  async #playRecording(turn: Turn): Promise<void> {
    const uri = await this.#recordingUri(turn)
    await systemSpeechSteps
    if (!this.#wantsRecording(turn)) return
    traceSpeech(turn.request, 'recorded-play')
    clearTimeout(turn.fallbackTimer)
    this.#store.update({ status: 'playing' })
    const events = { onEnded: () => this.#finish(turn), onError: () => this.#fallBack(turn) }
    this.#hold(turn, audio.play(uri, events))
  }

  #recordingUri(turn: Turn): string | Promise<string> {
    const { request } = turn
    if ('uri' in request) return request.uri
    if ('kana' in request) {
      const { uri, release } = prepareKana(request.kana)
      if (release) this.#hold(turn, release)
      return uri
    }
    const known = knownRecording(request)
    const isPlainTap = allowsSystemSpeech(request) && fallbackWaitMs(request) === SPEECH_FALLBACK_MS
    // The search goes on all the same, so that the next tap has its recording.
    if (!known && isPlainTap) this.#fallBack(turn)
    return speechSource(request, known, (recording) => this.#hold(turn, retainSpeech(recording)))
  }

  #hold(turn: Turn, release: () => void): void {
    if (this.#wantsRecording(turn)) turn.held.push(release)
    else release()
  }

  #wantsRecording(turn: Turn): boolean {
    return this.#turn === turn && turn.voice === 'recording'
  }

  #fallBack(turn: Turn): void {
    if (!this.#wantsRecording(turn)) return
    const { request } = turn
    if (!allowsSystemSpeech(request)) return this.#fail(turn)
    traceSpeech(request, 'system-fallback')
    turn.voice = 'system'
    silence(turn)
    queueSystemSpeech(() => this.#speak(turn, request).catch(() => this.#fail(turn)))
  }

  async #speak(turn: Turn, request: SpeechRequest): Promise<void> {
    if (this.#turn !== turn) return
    await systemSpeech.stop()
    if (this.#turn !== turn) return
    turn.held.push(() => queueSystemSpeech(systemSpeech.stop))
    this.#store.update({ status: 'playing' })
    await systemSpeech.speak({
      text: speechText(request),
      language: request.language || SPEECH_LANGUAGE,
      onDone: () => this.#finish(turn),
      onError: () => this.#fail(turn),
    })
  }

  #finish(turn: Turn): void {
    if (this.#turn === turn) this.stop()
  }

  #fail(turn: Turn): void {
    if (this.#turn !== turn) return
    this.#end()
    this.#store.update({ error: SPEECH_UNAVAILABLE })
    turn.onDone?.(new Error(SPEECH_UNAVAILABLE))
  }

  /** Ends the turn without telling anybody, so that its callback finds the player free. */
  #end(): Turn | undefined {
    const turn = this.#turn
    if (!turn) return undefined
    this.#turn = undefined
    setSpeaker(undefined)
    traceSpeech(turn.request, 'cancel-or-finish')
    silence(turn)
    this.#store.update({ status: 'idle' })
    return turn
  }
}

function setSpeaker(player: SpeechPlayer | undefined): void {
  speaker = player
}

function silence(turn: Turn): void {
  clearTimeout(turn.fallbackTimer)
  for (const release of turn.held.splice(0)) release()
}

function queueSystemSpeech(step: () => Promise<void>): void {
  systemSpeechSteps = systemSpeechSteps.then(step).catch(() => {})
}

function allowsSystemSpeech(request: PlayableSpeech): request is SpeechRequest {
  return 'text' in request && !request.standard && !request.noSystemFallback
}

function fallbackWaitMs(request: SpeechRequest): number {
  if (canPreferLazyPronunciation(request)) return LAZY_SPEECH_FALLBACK_MS
  return request.context ? CONTEXT_SPEECH_FALLBACK_MS : SPEECH_FALLBACK_MS
}
