import { currentAccountId } from '@/lib/http/accessTokens'
import { SPEECH_LANGUAGE, type SpeechRequest } from './speechRequest'

const LANGUAGES = new Set([SPEECH_LANGUAGE, 'en-US', 'ko-KR', 'es-ES'])
const MOST_CHARACTERS = 120

/** Whether the server would make a recording of this on demand. */
export function isLazyPronunciationEligible({ text, language, standard }: SpeechRequest): boolean {
  const { length } = text.trim()
  const isSpoken = LANGUAGES.has(language || SPEECH_LANGUAGE)
  return !standard && isSpoken && 0 < length && length <= MOST_CHARACTERS
}

/** The server makes recordings only for those who are signed in. */
export function canPreferLazyPronunciation(request: SpeechRequest): boolean {
  return isLazyPronunciationEligible(request) && Boolean(currentAccountId())
}
