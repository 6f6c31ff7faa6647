import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import { t } from '@/i18n/translator'
import type { SpeechRequest } from './speechRequest'
import { SPEECH_UNAVAILABLE } from './speechSource'
import { useSpeechPlayer } from './useSpeechPlayer'

export type WordSpeech = ReturnType<typeof useWordSpeech>

type SpokenWord = { id: string; word: string; reading?: string | null }

type SpeakTextOptions = Pick<SpeechRequest, 'pitchAccent' | 'context'> & {
  /** The item's id when left out. Null for a text that is no word of the dictionary. */
  identityId?: string | null
  reading?: string | null
}

/** Speaks the words of a list, and knows which one is sounding. Null takes a message back. */
export function useWordSpeech(onMessage: (message: string | null) => void) {
  const { play, stop, playing, loading } = useSpeechPlayer()
  const [itemId, setItemId] = useState<string | null>(null)
  const tell = useRef(onMessage)
  useLayoutEffect(() => void (tell.current = onMessage))

  const speakText = useCallback(
    (text: string, id: string, options: SpeakTextOptions = {}, extra?: Partial<SpeechRequest>) => {
      const { identityId = id, reading, ...more } = options
      tell.current(null)
      setItemId(id)
      const request = { text, identityId: identityId ?? undefined, reading: reading || undefined }
      play({ ...request, ...more, bypassBackoff: true, ...extra }, (error) => {
        if (error) tell.current(t(SPEECH_UNAVAILABLE))
      })
    },
    [play],
  )
  const speak = useCallback(
    ({ id, word, reading }: SpokenWord, extra?: Partial<SpeechRequest>) =>
      speakText(word, id, { reading }, extra),
    [speakText],
  )
  return {
    speakText,
    speak,
    stop,
    speaking: playing ? itemId : null,
    loading: loading ? itemId : null,
  }
}
