/*
 * Connects the detail of a word to `useWordSpeech`, preloads its sound once the entry is ready,
 * and keeps a failure message only as long as its word is on top.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import type { SpeechRequest } from '@/media/speech/speechRequest'
import { preloadSpeech } from '@/media/speech/speechSource'
import { useWordSpeech } from '@/media/speech/useWordSpeech'
import { entryOf, type WordDetailState } from './WordDetailState'

/** The books in whose indexes a word's recording may be found. */
export type PronunciationSources = Pick<SpeechRequest, 'wordbookIds' | 'personalWordbooks'>

type DetailSpeechInputs = {
  word: StudyWord
  detail: WordDetailState
  isOpen: boolean
  sources: PronunciationSources | undefined
}

/** Speaks the word on top, and falls silent when another takes its place or the sheet closes. */
export function useDetailSpeech({ word, detail, isOpen, sources }: DetailSpeechInputs) {
  // A string compares by value, so a new but equal `word` object doesn't stop the speech.
  const subject = JSON.stringify([isOpen, word.id, word.word, word.reading])
  const [failure, setFailure] = useState({ subject, message: null as string | null })
  // Setting state while rendering makes React render again before anything is painted, so a former
  // word's message isn't shown. The comparison ends the loop.
  if (failure.subject !== subject) setFailure({ subject, message: null })
  const setMessage = (message: string | null) => setFailure({ subject, message })
  const { speak, stop, speaking, loading } = useWordSpeech(setMessage)
  // `stop` is the cleanup, so it runs when the subject changes and on unmounting.
  useEffect(() => stop, [stop, subject])

  const entry = entryOf(detail)
  const spoken = {
    id: word.id,
    word: entry?.headword ?? word.word,
    reading: entry?.reading ?? word.reading,
  }
  const extra = { ...sources, identityId: entry?.identityId ?? word.id }
  const isReady = isOpen && detail.status === 'ready'
  // As an effect event it reads the latest `extra` without making a new `sources` object a reason
  // to preload again.
  const preload = useEffectEvent(() => {
    const request = { text: spoken.word, reading: spoken.reading || undefined, ...extra }
    preloadSpeech(request).catch(() => {})
  })
  useEffect(() => {
    if (isReady) preload()
  }, [isReady, spoken.id, spoken.word, spoken.reading])

  return {
    speaking: speaking === word.id,
    loading: loading === word.id,
    error: failure.message,
    clearError: () => setMessage(null),
    // Pressing while this word is still loading also stops it.
    toggle: () => ((speaking ?? loading) === word.id ? stop() : speak(spoken, extra)),
  }
}
