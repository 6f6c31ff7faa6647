import { shortLabel } from '@/feed/cards/capsule/shortLabel'
import { t } from '@/i18n/translator'

export type SelectedBook = { id: string; title: string }

/** What the feed draws from, in a few words. */
export function bookTitleOf(books: readonly SelectedBook[]): string {
  if (books.length === 1) return books[0]!.title
  return books.length === 0 ? t('全部已选') : `${t('全部已选')} (${books.length})`
}

/** Short enough for the capsule. Only a single book has one. */
export function bookLabelOf(books: readonly SelectedBook[]): string | undefined {
  if (books.length !== 1) return undefined
  const { title } = books[0]!
  const level = /JLPT/i.test(title) && /N[1-5]/i.exec(title)?.[0].toUpperCase()
  if (level) return t('{{level}} 核心', { level })
  return shortLabel(title)
}
