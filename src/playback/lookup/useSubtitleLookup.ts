import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { useRetainedEntries } from '@/dictionary/detail/useRetainedEntries'
import { loadWordLookupFromSync } from '@/dictionary/store/wordLookup'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { replicaQuery } from '@/lib/query/reads'
import {
  subtitleSelectionOpensCard,
  type SubtitleSelection,
} from '@/playback/subtitles/subtitleSelection'
import { findEntry, type LookupItem, type SubtitleLookupState } from './SubtitleLookupState'

export type SubtitleLookup = ReturnType<typeof useSubtitleLookup>

type SubtitleLookupInputs = {
  spaceId: string | null | undefined
  clipId: string
  /** Another one when the clip's content changes. */
  contentKey: string
  enabled?: boolean
  readOnly?: boolean
}

type Held = { scope: string; selection: SubtitleSelection; dictionaryIdentityId?: string }

const CLOSED: SubtitleLookupState = Object.freeze({ status: 'closed' })

/** The word that was tapped in a clip's subtitle, and its entries. */
export function useSubtitleLookup(inputs: SubtitleLookupInputs) {
  const { spaceId, clipId, contentKey, enabled = true, readOnly = false } = inputs
  const scope = useMemo(
    () => JSON.stringify([spaceId, clipId, contentKey, enabled, readOnly]),
    [spaceId, clipId, contentKey, enabled, readOnly],
  )
  const [kept, setHeld] = useState<Held>()
  const held = kept?.scope === scope ? kept : undefined
  if (kept !== held) setHeld(undefined)

  const client = useQueryClient()
  const options = lookupQuery(inputs, held?.selection)
  const isOpen = held !== undefined
  const query = useQuery({ ...options, enabled: isOpen, subscribed: isOpen })
  useRetainedEntries(options.meta.study.detailIds)
  const items = query.data ?? []
  const state: SubtitleLookupState = held
    ? {
        status: query.data ? 'ready' : query.isError ? 'failed' : 'loading',
        selection: held.selection,
        items,
        error: optionalErrorMessage(query.error, '无法读取释义，请重试。'),
        dictionaryIdentityId: held.dictionaryIdentityId,
      }
    : CLOSED
  const showEntry = (dictionaryIdentityId?: string) =>
    setHeld((now) => now && { ...now, dictionaryIdentityId })

  return {
    scope,
    state,
    selectedKey: held?.selection.key,
    focusedKey: held?.selection.focusKey,
    paused: isOpen,
    /** The same selection again loads it again. */
    select(selection: SubtitleSelection): void {
      if (!enabled || !spaceId || !subtitleSelectionOpensCard(selection)) return
      if (selection.key === held?.selection.key) void query.refetch()
      else setHeld({ scope, selection })
    },
    retry: (): void => void (isOpen && query.refetch()),
    close: () => setHeld(undefined),
    openDictionary(identityId: string): void {
      if (findEntry(items, identityId)) showEntry(identityId)
    },
    closeDictionary: () => showEntry(undefined),
    vocabularySaved(identityId: string, saved: boolean): void {
      client.setQueryData<LookupItem[]>(options.queryKey, (loaded) =>
        loaded?.map(({ word, result }) => ({
          word,
          result:
            result && word.identityId === identityId
              ? { ...result, canSaveVocabulary: !saved }
              : result,
        })),
      )
    },
  }
}

function lookupQuery(inputs: SubtitleLookupInputs, selection: SubtitleSelection | undefined) {
  const space = inputs.spaceId ?? ''
  const words = selection?.learningWords ?? []
  const detailIds = [...new Set(words.flatMap(({ identityId }) => identityId || []))]
  const load = async (identityId: string): Promise<LookupItem> => {
    const word = words.find((each) => each.identityId === identityId)!
    return { word, result: await loadWordLookupFromSync(space, identityId, word.surface, true) }
  }
  // The content key is a whole transcript. Pages with no word open share one idle query instead.
  const subject = selection ? [inputs.clipId, inputs.contentKey, selection.key] : []
  const query = replicaQuery(
    ['subtitle-lookup', space, ...subject],
    ['account_preferences', 'learning_spaces'],
    () => Promise.all(detailIds.map(load)),
  )
  return {
    ...query,
    staleTime: Infinity,
    gcTime: cachePolicy.study.unusedMs,
    meta: { ...query.meta, study: { space: selection ? space : '', detailIds } },
  }
}
