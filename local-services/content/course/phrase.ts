/** One text in each of the learners' languages. */
export type Copy = readonly [english: string, simplified: string, traditional: string]

export const COURSE_LANGUAGES = ['en', 'zh-CN', 'zh-Hant'] as const
export type CourseLanguage = (typeof COURSE_LANGUAGES)[number]

export const inLanguage = (copy: Copy, language: CourseLanguage): string =>
  copy[COURSE_LANGUAGES.indexOf(language)]!

/** Japanese as it is written and as it is read, in kana. */
export type Japanese = { text: string; reading: string }

/** A word or a sentence that a lesson teaches. */
export type Phrase = Japanese & { chunks: readonly Japanese[]; meaning: Copy }

const WITH_READING = /([\p{Script=Han}ヶ]+)\[([^\]]+)\]/gu

/**
 * Readings stand in brackets after their kanji, and blanks part the chunks that exercises move
 * around: `私[わたし]は 学生[がくせい] です。`
 */
export function phrase(written: string, meaning: Copy): Phrase {
  return { ...japanese(written), chunks: written.split(' ').map(japanese), meaning }
}

export function japanese(written: string): Japanese {
  const joined = written.replaceAll(' ', '')
  const reading = joined.replace(WITH_READING, '$2')
  if (/[\p{Script=Han}[\]]/u.test(reading)) throw new Error(`A reading is missing in ${written}`)
  return { text: joined.replace(WITH_READING, '$1'), reading }
}
