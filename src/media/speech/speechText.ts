import { SPEECH_LANGUAGE, type SpeechRequest } from './speechRequest'

export type SpokenTerm = { text?: string; reading?: string }

const WAVE_DASH = /[〜～]/

/** What the speech engine of the device is given to read. */
export function speechText({ text, reading }: SpeechRequest): string {
  return reading && !/[A-Za-z]/.test(reading) ? reading : text
}

/** How a taught word is spoken. A dash that stands for other words becomes a pause. */
export function spokenTarget(
  focus?: SpokenTerm & { pronunciation?: SpokenTerm },
): SpeechRequest | undefined {
  const { text = '', reading } = focus?.pronunciation ?? focus ?? {}
  if (!reading) return undefined
  const term = { text, reading, language: SPEECH_LANGUAGE }
  if (!WAVE_DASH.test(text + reading)) return term
  const spoken = { ...term, text: withPauses(text), reading: withPauses(reading) }
  const isJapanese = /[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u.test(spoken.text)
  return isJapanese && spoken.reading ? spoken : undefined
}

function withPauses(text: string): string {
  return text.replace(/[〜～、,，\s]+/g, '、').replace(/^、|、$|、(?=[。？！?!])/g, '')
}
