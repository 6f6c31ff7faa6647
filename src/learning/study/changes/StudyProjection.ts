/*
 * Decides for one cached query at a time whether a batch of changes leaves it alone, is written
 * into its cached pages, or calls for a refetch. The batch is first narrowed to the query's space
 * and language; then remote lookups get fresh learner state, details and idle or searched lists
 * are settled without reading words, and active lists are weighed against the changed words. One
 * instance serves one batch, so languages and words read for one query are reused for the next.
 * After its reads it checks again that the batch is current and the cached data is the same before
 * writing.
 */
import type { InfiniteData, Query, QueryClient } from '@tanstack/react-query'
import { TEXT_REFERENCE } from '@/dictionary/store/wordLookup'
import { cachePolicy } from '@/lib/query/cachePolicy'
import type { StudyChange } from '@/lib/replica/studyChanges'
import type { StudyPage, StudyPageQuery, StudyQueryScope } from '../reads/StudyPage'
import { previewedBook, readStudyPage } from '../reads/studyPages'
import type { StudyWord } from '../reads/StudySnapshot'
import { loadChangedStudyWords } from '../reads/studySnapshotSource'
import { studyIdentity } from '../studyIdentity'
import { studyLanguage } from '../studySpace'
import { effectOnList } from './effectOnList'
import { detailIdsOf } from './studyScopeOf'

/**
 * An overtaken batch also yields 'untouched', so this value doesn't prove that the query is up to
 * date.
 */
export type Outcome = 'untouched' | 'patched' | 'refresh'

type List = { space: string; list: StudyPageQuery; ids: readonly string[]; ofSaves: boolean }

/**
 * A change without a space concerns all of them. Both ids go through studyIdentity, so two
 * spellings of one id compare as equal.
 */
export const concernsSpace = ({ spaceId }: StudyChange, space: string): boolean =>
  !spaceId || studyIdentity(spaceId) === studyIdentity(space)

/** What one batch of changes means for each study query. Queries share what has to be read for it. */
export class StudyProjection {
  readonly #client: QueryClient
  readonly #batch: readonly StudyChange[]
  readonly #isCurrent: () => boolean
  readonly #languages = new Map<string, string>()
  readonly #words = new Map<string, readonly StudyWord[]>()

  /** Once `isCurrent` says no, nothing is patched any more. */
  constructor(client: QueryClient, batch: readonly StudyChange[], isCurrent: () => boolean) {
    this.#client = client
    this.#batch = batch
    this.#isCurrent = isCurrent
  }

  /** Patches the query where that is safe. Refreshing is left to the caller. */
  async applyTo(query: Query, scope: StudyQueryScope): Promise<Outcome> {
    const { space, query: list } = scope
    const changes = await this.#changesOf(space)
    if (changes.length === 0 || !this.#isCurrent()) return 'untouched'
    // Remote lookups branch off before the checks for scope and size, because their patch rereads
    // all shown words and doesn't need the changed ids.
    if (scope.remote) return this.#patchDictionary(query, space)

    const ids = [
      ...new Set(changes.flatMap(({ identityIds = [] }) => identityIds.map(studyIdentity))),
    ]
    const hasKind = (wanted: StudyChange['kind']) => changes.some(({ kind }) => kind === wanted)
    // A 'scope' change names no words to patch. The size is checked again here because a 'state'
    // and a 'saved' change can each stay within the limit and exceed it together.
    if (hasKind('scope') || ids.length > cachePolicy.study.maxChangedIdentities) return 'refresh'

    const details = detailIdsOf(scope)
    // An id with the TEXT_REFERENCE prefix isn't compared with the changed ids: it counts as
    // changed by any batch that gets this far.
    const isChanged = (id: string) =>
      id.startsWith(TEXT_REFERENCE) || ids.includes(studyIdentity(id))
    if (details) return details.some(isChanged) ? 'refresh' : 'untouched'
    if (!list) return hasKind('state') || hasKind('saved') ? 'refresh' : 'untouched'
    if (list.search?.trim() || !query.isActive()) return 'refresh'
    return this.#patchList(query, { space, list, ids, ofSaves: hasKind('saved') })
  }

  async #changesOf(space: string): Promise<StudyChange[]> {
    const changes = this.#batch.filter((change) => concernsSpace(change, space))
    // The language of the space is looked up only if some change names one.
    if (!changes.some(({ language }) => language)) return changes
    const own = this.#languages.get(space) ?? (await studyLanguage(space))
    this.#languages.set(space, own)
    return changes.filter(({ language }) => !language || language === own)
  }

  /** Which words are found is the server's business: only the learner's state of them changes. */
  async #patchDictionary(query: Query, space: string): Promise<Outcome> {
    const data = pagesOf(query)
    // 'untouched' rather than 'refresh' keeps the caller from cancelling a lookup that is still
    // running.
    if (!data || query.state.fetchStatus !== 'idle') return 'untouched'
    const ids = data.pages.flatMap(({ words }) => words.map(({ id }) => id))
    const current = byId(await loadChangedStudyWords(space, ids))
    if (!this.#isCurrent() || pagesOf(query) !== data) return 'untouched'
    const renewed = (shown: StudyWord) => {
      // These two fields belong to the search result, so they are put back over the replica's
      // version. A word that the replica lacks stays as shown, since spreading undefined adds
      // nothing.
      const { meaning, searchMatch } = shown
      return { ...shown, ...current.get(shown.id), meaning, searchMatch }
    }
    return this.#store(query, data, ({ words }) => ({ words: words.map(renewed) }))
  }

  async #patchList(query: Query, { space, list, ids, ofSaves }: List): Promise<Outcome> {
    const data = pagesOf(query)
    if (!data) return 'refresh'
    const words = await this.#changedWords(space, ids, previewedBook(list))
    const effect = effectOnList(data.pages, list, { ids: new Set(ids), words, ofSaves })
    if (effect === 'none' || !this.#isCurrent()) return 'untouched'
    // Data is compared by reference: a fetch or another write during the reads would otherwise be
    // overwritten with rows built from the old pages.
    const hasMoved = () => query.state.fetchStatus !== 'idle' || pagesOf(query) !== data
    if (effect === 'refresh' || hasMoved()) return 'refresh'

    // Rows that stay in place can still come with new totals, as when an unseen word leaves the
    // list. One read supplies them for all cached pages.
    const { total, progress, nextRefreshAt } = await readStudyPage(space, list)
    if (!this.#isCurrent()) return 'untouched'
    if (hasMoved()) return 'refresh'
    const current = byId(words)
    return this.#store(query, data, (page) => ({
      total,
      progress,
      nextRefreshAt,
      words: page.words.map((word) => current.get(word.id) ?? word),
    }))
  }

  async #changedWords(space: string, ids: readonly string[], book: string | null) {
    const key = JSON.stringify([studyIdentity(space), book, ids])
    const words = this.#words.get(key) ?? (await loadChangedStudyWords(space, ids, book))
    this.#words.set(key, words)
    return words
  }

  /** The cache keeps the objects that come out equal, so only the changed rows are drawn again. */
  #store(query: Query, data: Pages, change: (page: StudyPage) => Partial<StudyPage>): Outcome {
    // Fields that the change doesn't return, such as the links to neighbouring pages, are kept.
    const pages = data.pages.map((page) => ({ ...page, ...change(page) }))
    this.#client.setQueryData(query.queryKey, { ...data, pages })
    return 'patched'
  }
}

type Pages = InfiniteData<StudyPage>

const pagesOf = (query: Query) => query.state.data as Pages | undefined
const byId = (words: readonly StudyWord[]) => new Map(words.map((word) => [word.id, word]))
