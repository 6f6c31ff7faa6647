import { LEVELS } from './Content.ts'
import type { ContentBook, ContentWord, Level } from './Content.ts'
import { translated } from './traditional.ts'

/** The application knows these ids before it has ever reached a server. */
const BOOK_IDS: Record<Level, string> = {
  N5: 'b38fc9fb-308d-5868-a26e-022fb27d5030',
  N4: '28566adb-dfd8-5598-99f7-1e9c116f56d7',
  N3: 'aaf987c6-e72a-5ae5-850d-e0db9baa5ab2',
  N2: '10bbf0ee-e1bf-5e9a-a4d1-d514c91d02cc',
  N1: '748007a8-37c2-514a-9cef-5f473569b76d',
}

/** Levels of which only a few words are taught so far. */
const SAMPLES: ReadonlySet<Level> = new Set(['N4', 'N3', 'N2', 'N1'])

/** The words come in the order in which they are to be taught. */
export const booksOf = (words: readonly ContentWord[]): ContentBook[] =>
  LEVELS.map((level) => ({
    id: BOOK_IDS[level],
    key: `ja-jlpt-${level.toLowerCase()}`,
    level,
    title: SAMPLES.has(level)
      ? translated(`JLPT ${level} Core · sample`, `${level} 重点词汇 · 样例`)
      : translated(`JLPT ${level} Core`, `${level} 重点词汇`),
    description: translated(
      `Essential Japanese JLPT ${level} vocabulary.`,
      `日语 JLPT ${level} 重点词汇。`,
    ),
    wordIds: words.filter((word) => word.level === level).map(({ id }) => id),
  }))
