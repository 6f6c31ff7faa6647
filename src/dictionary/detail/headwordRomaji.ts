import { japaneseReadingRomaji } from '@/playback/subtitles/japaneseReading'

/** An entry says it in the learner's language, or by the tag of the large dictionary. */
const PARTICLE = /particle|\bprt\b|助[词詞]/

/** How an entry's word sounds in Latin letters: は is "wa" as a particle only. */
export const headwordRomaji = (word: string, reading: string, partsOfSpeech = '') =>
  japaneseReadingRomaji(word, reading, PARTICLE.test(partsOfSpeech) ? '助詞' : partsOfSpeech)
