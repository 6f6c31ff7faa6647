import type { SourceText } from '@/i18n/translator'
import { errorText } from '@/lib/errors/errorText'
import { debugLog } from '@/lib/telemetry/debugLog'
import type { SpeechPlayer } from '@/media/speech/SpeechPlayer'
import type { SpeechRequest } from '@/media/speech/speechRequest'
import { speechSource } from '@/media/speech/speechSource'
import { PLAYBACK_SEQUENCE_TIMING as TIMING } from '@/playback/sequence/playbackSequence'

// Source texts: the canvas translates them.
const TOO_SLOW = '标准发音加载超时，已播原片'
const UNAVAILABLE = '标准发音暂不可用，已播原片'

type WordIntro = {
  scope: string
  request: SpeechRequest
  /** The learner has asked for it, and waits longer. */
  manual: boolean
  player: Pick<SpeechPlayer, 'play' | 'stop'>
  onLoadingChange: (loading: boolean) => void
  /** With a notice when the word couldn't be heard. */
  onEnd: (notice?: SourceText) => void
}

/** Speaks a word once, and gives up on one that doesn't come or doesn't end. Returns its stop. */
export function startWordIntro(intro: WordIntro): () => void {
  const { scope, request, manual, player, onLoadingChange, onEnd } = intro
  let isOver = false
  let timers: ReturnType<typeof setTimeout>[] = []
  /** Each stage has its own timers, which replace those of the stage before. */
  const schedule = (...steps: [afterMs: number, step: () => void][]) => {
    timers.forEach(clearTimeout)
    timers = steps.map(([afterMs, step]) => setTimeout(step, afterMs))
  }
  const stop = () => {
    isOver = true
    schedule()
    player.stop()
  }
  const end = (event: string, fields?: object, notice?: SourceText) => {
    if (isOver) return
    debugLog('recall', event, { scope, ...fields })
    stop()
    onEnd(notice)
  }

  const speak = (uri: string) => {
    if (isOver) return
    onLoadingChange(false)
    const watchdogMs = TIMING.minPlaybackWatchdogMs
    schedule([watchdogMs, () => end('word_intro_playback_timeout', { watchdogMs }, UNAVAILABLE)])
    player.play({ uri, context: request.context }, (error) => {
      if (error) end('word_intro_audio_failed', { reason: error.message }, UNAVAILABLE)
      else if (!isOver) schedule([TIMING.afterWordMs, () => end('word_intro_done')])
    })
  }

  debugLog('recall', 'word_intro_start', { scope, manual, text: request.text })
  const timeoutMs = manual ? TIMING.manualLoadTimeoutMs : TIMING.autoLoadTimeoutMs
  schedule(
    [TIMING.loadingCueDelayMs, () => onLoadingChange(true)],
    [timeoutMs, () => end('word_intro_load_timeout', { timeoutMs }, TOO_SLOW)],
  )
  speechSource(manual ? { ...request, bypassBackoff: true } : request).then(speak, (error) =>
    end('word_intro_resolve_failed', { reason: errorText(error) }, UNAVAILABLE),
  )
  return stop
}
