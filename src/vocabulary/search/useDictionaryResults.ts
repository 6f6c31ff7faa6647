import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useOptionalUnifiedAssistant } from '@/assistant/UnifiedAssistantProvider'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { cachedStudySnapshot } from '@/learning/study/reads/studySnapshotSource'
import { useStudyPage } from '@/learning/study/reads/useStudyPage'
import { studyIdentity } from '@/learning/study/studyIdentity'
import type { StudyWrites } from '@/learning/study/writes/useStudyWrites'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { normalizeUuid } from '@/lib/ids/publicIds'
import type { DictionarySuggestHit } from './searchResults'
import { findWord, listWithChanges } from '../home/wordProgress'
import type { VocabularyWord } from '../rows/VocabularyRow'
import { dictionarySuggestV2Query, isSuggestUnavailable, wordOfHit } from './dictionarySuggest'
import { withoutHalfSyllable } from './withoutHalfSyllable'

type DictionaryResultsOptions = {
  spaceId: string
  active: boolean
  /** Empty outside the search. */
  text: string
  writes: StudyWrites
  findCollectionWord: (id: string) => StudyWord | undefined
}

const SEARCH_FAILED = '词典搜索失败，请重试。'

/** The server's suggestions joined with the learner's own words, or else the dictionary's page. */
export function useDictionaryResults({
  spaceId,
  active,
  text: typed,
  writes,
  findCollectionWord,
}: DictionaryResultsOptions) {
  const text = withoutHalfSyllable(typed)
  const hasText = text.trim() !== ''
  const isOn = active && hasText
  const hasAssistant = useOptionalUnifiedAssistant() !== null
  const suggest = useQuery({
    ...dictionarySuggestV2Query(text, useInterfaceLanguage()),
    enabled: isOn && hasAssistant,
  })
  const isLocal = !hasAssistant || isSuggestUnavailable(suggest.error)
  const page = useStudyPage(
    spaceId,
    { kind: 'dictionary', status: 'all', search: text },
    isOn && isLocal,
    true,
  )
  const own = useStudyPage(spaceId, { kind: 'center', status: 'all', search: text }, isOn, true)
  // Also of words that are in no studied collection, or not any more.
  const vocabulary = isOn ? cachedStudySnapshot(spaceId)?.words : undefined
  const statuses = useMemo(
    () => new Map(vocabulary?.map(({ id, status }) => [id, status])),
    [vocabulary],
  )
  const shared = {
    page,
    suggest: suggest.data ?? null,
    retry: isLocal ? page.retry : () => suggest.refetch(),
  }
  if (!hasText) return { ...shared, words: [], total: undefined, error: null, updating: false }

  const findOwn = (id: string) => findCollectionWord(id) ?? findWord(own.data?.words, id)
  if (isLocal) {
    const words =
      listWithChanges(page, writes)?.map((word) =>
        word.bookIds.length > 0 || findOwn(word.id) ? labelled(word) : word,
      ) ?? []
    // The device knows none, and nobody knows whether the server does.
    const isUnknown = words.length === 0 && (page.error !== null || page.pending)
    return {
      ...shared,
      words: isUnknown ? null : words,
      total: isUnknown ? undefined : page.data?.total,
      error: optionalErrorMessage(page.error, SEARCH_FAILED),
      updating: page.transitioning,
    }
  }

  const ownWord = (word: StudyWord) => labelled(writes.word(word, own.updatedAt))
  // Until then the page holds the matches of an earlier text, or all words.
  const isOwnRead = !own.transitioning && !own.pending
  const matches = (isOwnRead && own.data?.words.map(ownWord)) || []
  const rowOf = (hit: DictionarySuggestHit) => {
    const word = wordOfHit(hit)
    const known = findOwn(word.id)
    if (known) return ownWord({ ...known, meaning: known.meaning || word.meaning })
    return writes.word({
      ...word,
      status: statuses.get(normalizeUuid(word.id) ?? word.id) ?? word.status,
    })
  }
  const words = withoutRepeats([...(suggest.data?.hits.map(rowOf) ?? []), ...matches])
  if (words.length > 0 || (suggest.data && isOwnRead)) {
    return {
      ...shared,
      words,
      total: Math.max(suggest.data?.total ?? 0, words.length),
      error: null,
      updating: false,
    }
  }
  const error = optionalErrorMessage(suggest.error, SEARCH_FAILED)
  return { ...shared, words: null, total: undefined, error, updating: false }
}

const labelled = (word: StudyWord): VocabularyWord => ({ ...word, originLabel: t('在词单中') })

function withoutRepeats(words: readonly VocabularyWord[]): VocabularyWord[] {
  const identities = words.map(({ id }) => studyIdentity(id))
  return words.filter((_, index) => identities.indexOf(identities[index]!) === index)
}
