import type { SourceText } from '@/i18n/translator'
import { useEffect, useMemo, useState } from 'react'
import { recallSpeechRequest, type RecallWord } from '@/learning/recall/feed/recallSpeech'
import { useSpeechPlayer } from '@/media/speech/useSpeechPlayer'
import { PLAYBACK_SEQUENCE_TIMING } from '@/playback/sequence/playbackSequence'
import { startWordIntro } from './startWordIntro'

export type RecallWordIntroInputs = {
  /** Names the page. */
  scope: string
  active: boolean
  moving: boolean
  overlayOpen: boolean
  hasError: boolean
  /** The page is a question that hasn't been judged. */
  autoPlayIntro: boolean
  word: RecallWord
}

type IntroState = {
  /** The scope while the page is active, so that each arrival begins anew. */
  sessionKey: string
  /** "pending" waits for the page to come to rest; "loading" has taken long enough to say so. */
  status: 'pending' | 'speaking' | 'loading' | 'over'
  /** How often the learner has asked to hear the word. */
  replays: number
  /**
   * An object, so that the same text a second time counts as a new notice and gets its full time.
   */
  notice?: { text: SourceText }
}

/** Holds a question's clip back until its word has been spoken. */
export function useRecallWordIntro(inputs: RecallWordIntroInputs) {
  const { scope, active, moving, overlayOpen, hasError, autoPlayIntro } = inputs
  const { identityId, writtenForm, surface, reading } = inputs.word
  const request = useMemo(
    () =>
      recallSpeechRequest({ identityId, writtenForm, surface, reading }, `recall-word:${scope}`),
    [identityId, writtenForm, surface, reading, scope],
  )
  const now = {
    sessionKey: active ? scope : '',
    isDue: active && autoPlayIntro && request !== undefined,
    canPlay: active && !moving && !overlayOpen && !hasError,
  }
  const [kept, setState] = useState(() => arrival(now))
  const state = corrected(kept, now)
  if (state !== kept) setState(state)
  const { status, replays, notice } = state

  const { play, stop } = useSpeechPlayer()
  const isRunning = status === 'speaking' || status === 'loading'
  useEffect(() => {
    if (!isRunning || !request) return
    const change = (to: Partial<IntroState>) => setState((before) => ({ ...before, ...to }))
    return startWordIntro({
      scope,
      request,
      manual: replays > 0,
      player: { play, stop },
      onLoadingChange: (loading) => change({ status: loading ? 'loading' : 'speaking' }),
      onEnd: (text) => change({ status: 'over', ...(text && { notice: { text } }) }),
    })
  }, [isRunning, replays, scope, request, play, stop])

  useEffect(() => {
    if (!notice) return
    const clear = () => setState((before) => ({ ...before, notice: undefined }))
    const timer = setTimeout(clear, PLAYBACK_SEQUENCE_TIMING.noticeMs)
    return () => clearTimeout(timer)
  }, [notice])

  const loading = status === 'loading'
  return {
    stage: status === 'over' ? ('clip_loop' as const) : ('word_tts' as const),
    videoPaused: status !== 'over',
    targetSpeaking: status === 'speaking',
    videoVisual: { showVerifyCue: false, progress: null, notice: notice?.text, loading },
    playWordOnce(): void {
      if (now.canPlay && request) setState({ ...state, status: 'speaking', replays: replays + 1 })
    },
    onUserPauseTap(): void {
      if (status !== 'over') setState({ ...state, status: 'over' })
    },
  }
}

type Situation = { sessionKey: string; isDue: boolean; canPlay: boolean }

const arrival = ({ sessionKey, isDue }: Situation): IntroState => ({
  sessionKey,
  status: isDue ? 'pending' : 'over',
  replays: 0,
})

/** The very same state when it still suits the page. */
function corrected(state: IntroState, now: Situation): IntroState {
  const { sessionKey, status, replays } = state
  if (sessionKey !== now.sessionKey) return corrected(arrival(now), now)
  if (status === 'over') return state
  if (replays === 0 && !now.isDue) return { ...state, status: 'over' }
  if (status === 'pending') return now.canPlay ? { ...state, status: 'speaking' } : state
  return now.canPlay ? state : { ...state, status: 'over' }
}
