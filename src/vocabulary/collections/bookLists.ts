import { interfaceLanguage } from '@/i18n/translator'
import type { StudyBook } from '@/learning/study/reads/StudySnapshot'

export type CollectionEntry = StudyBook & {
  /** Kept by the application, and never listed. */
  auto?: boolean
  /** None while its words aren't on the device. */
  total?: number
  mastered?: number
  percent?: number
  recentAdded?: number
}

export type BookSegment = 'preset' | 'personal'
export type BookCategory = 'all' | 'JLPT' | '其他'
export type BookView = { segment: BookSegment; search: string; category: BookCategory }

export const bookSelectionMetrics = {
  cardRadius: 16,
  ctaRadius: 16,
  segmentOuterRadius: 12,
  segmentInnerRadius: 9,
  coverRadiusSpine: 4,
  coverRadiusEdge: 8,
  progressHeight: 6,
  categoryChipMinBooks: 7,
  checkIconSize: 13,
} as const

/** What the manager lists. There are no `categories` where they aren't worth their chips. */
export function bookLists(
  books: readonly CollectionEntry[],
  { segment, search, category }: BookView,
) {
  const language = interfaceLanguage()
  const listed = books.filter(({ auto }) => !auto)
  const official = listed
    .filter(({ personal }) => !personal)
    .sort((a, b) => rankOf(a) - rankOf(b) || a.title.localeCompare(b.title, language))
  const personal = listed.filter((book) => book.personal)
  const kinds = [...new Set(official.map(categoryOf))]
  const hasChips =
    segment === 'preset' &&
    kinds.length > 1 &&
    official.length >= bookSelectionMetrics.categoryChipMinBooks
  const wanted = search.trim().toLocaleLowerCase(language)
  const visible = (segment === 'preset' ? official : personal)
    .filter(({ title }) => title.toLocaleLowerCase(language).includes(wanted))
    .filter((book) => !hasChips || category === 'all' || categoryOf(book) === category)
  const categories: BookCategory[] = hasChips ? ['all', ...kinds] : []
  return { visible, categories, sizes: { preset: official.length, personal: personal.length } }
}

/** The order of the ticks doesn't count. */
export const isChoiceChanged = (selected: readonly string[], baseline: readonly string[]) =>
  selected.length !== baseline.length || selected.some((id) => !baseline.includes(id))

/** The digit of the JLPT level in a title. */
export const levelOf = ({ title }: CollectionEntry) => /n([1-5])/i.exec(title)?.[1]

/** The easiest level first, and books without one last. */
function rankOf(book: CollectionEntry): number {
  const level = levelOf(book)
  return level ? (6 - Number(level)) * 10 : 100
}

const categoryOf = (book: CollectionEntry): BookCategory =>
  levelOf(book) || /jlpt/i.test(book.title) ? 'JLPT' : '其他'
