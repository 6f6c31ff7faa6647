import type { WordLookupEntry } from '@/dictionary/store/WordLookupResult'

export type WordDetailState =
  | { status: 'loading' }
  | { status: 'failed'; error: string }
  /** `saved` is missing when nothing tells. */
  | { status: 'ready'; entry: WordLookupEntry | null; saved?: boolean }

export type WordSection = 'senses' | 'related' | 'phrases'

export const entryOf = (state: WordDetailState): WordLookupEntry | null =>
  state.status === 'ready' ? state.entry : null

/** The sections that follow the senses. Tables of inflections are never shown. */
export function extensionSections(entry: WordLookupEntry | null): WordSection[] {
  const { related = [], phrases = [] } = entry?.extensions ?? {}
  const sections: WordSection[] = []
  if (related.some(({ words }) => words.length > 0)) sections.push('related')
  if (phrases.length > 0) sections.push('phrases')
  return sections
}
