import { withSoundEntries } from '@/dictionary/store/dictionaryEntry'
import { contentApi } from '@/lib/app-api/appApi'
import type { PlaybackGrant } from '@/lib/http/playbackSource'
import { asPublicId, normalizeUuid } from '@/lib/ids/publicIds'
import { queryOwner } from '@/lib/query/accountSession'
import { requestQuery } from '@/lib/query/requestQuery'
import { powerSyncDatabase } from '@/lib/replica/userData'
import {
  accountGuard,
  canUseCachedContent,
  contentGeneration,
  distinctUuids,
  loadContentLanguages,
  requireSpaceUuid,
} from './contentRequests'
import { requireContentLanguage, type ContentTablesResponse } from './ContentTablesResponse'
import { save } from './installContent'
import { candidatePageSize } from './pagination'
import { loadTargetClipLists, replaceTargetClipLists, type TargetClip } from './targetClipLists'

export type TargetClipsResponse = ContentTablesResponse & {
  targets?: readonly AnsweredTarget[]
  /** The words for which the server has no clip. */
  skipped?: readonly string[]
  /** False when the server has looked only at the words that it names. */
  exhausted?: boolean
  playbackByClip?: Readonly<Record<string, PlaybackGrant>>
}

export type AnsweredTarget = {
  identityId: string
  clipIds: readonly string[]
  cursor: number
  hasMore: boolean
}

export type TargetClips = {
  /** By the public id of the word. A word without a readable clip is left out. */
  clips: Map<string, TargetClip[]>
  playbackByClip: Record<string, PlaybackGrant>
  /** The public ids of the words that are known to have no clip. */
  confirmedEmpty: Set<string>
  /** The server was out of reach: a word without clips may have some all the same. */
  degraded: boolean
  savedClipIds: Set<string>
}

export type TargetClipsOptions = {
  cachedOnly?: boolean
  /** Asking ends once this many words have a clip that can be used. */
  wanted?: number
  /** Clips that are shown elsewhere already, and so don't count… */
  excludedClipIds?: Iterable<string>
  /** …except for these words. */
  reusableFor?: Iterable<string>
  signal?: AbortSignal
}

const TARGETS_PER_REQUEST = 64
const ANSWERS_PER_REQUEST = 8
const LAST_CURSOR = 10_000

/** Finds clips for words that didn't come through the feed. */
export async function loadTargetClips(
  spaceId: string,
  identityIds: readonly string[],
  options: TargetClipsOptions = {},
): Promise<TargetClips> {
  const { cachedOnly = false, wanted = 8, signal } = options
  const space = requireSpaceUuid(spaceId)
  const guard = accountGuard(signal)
  const { supportLanguage } = await loadContentLanguages(space)
  const words = distinctUuids('idn_', identityIds)
  const search = new ClipSearch({ ...options, space, supportLanguage, guard })

  let degraded = false
  try {
    if (!cachedOnly) await search.run(words, wanted)
  } catch (error) {
    if (signal?.aborted || !canUseCachedContent(error)) throw error
    degraded = true
  }
  guard()
  const shown = cachedOnly || degraded ? words : words.filter((word) => search.answered.has(word))
  const skipped = degraded ? [] : search.skipped
  const [clips, savedClipIds] = await Promise.all([
    loadTargetClipLists(space, shown),
    words.length > 0 ? loadSavedClipIds(space) : new Set<string>(),
  ])
  return {
    clips,
    playbackByClip: search.playbackByClip,
    confirmedEmpty: new Set(skipped.flatMap((word) => asPublicId('idn_', word) ?? [])),
    degraded,
    savedClipIds,
  }
}

type Context = TargetClipsOptions & { space: string; supportLanguage: string; guard: () => void }

/** The requests of one call, and what they have brought so far. */
class ClipSearch {
  readonly playbackByClip: Record<string, PlaybackGrant> = {}
  readonly answered = new Set<string>()
  readonly skipped: string[] = []
  readonly #context: Context
  readonly #taken: Set<string>
  readonly #reusableFor: ReadonlySet<string>
  #wordsWithClip = 0

  constructor(context: Context) {
    this.#context = context
    this.#taken = new Set(distinctUuids('clp_', context.excludedClipIds ?? []))
    this.#reusableFor = new Set(distinctUuids('idn_', context.reusableFor ?? []))
  }

  async run(words: readonly string[], wanted: number): Promise<void> {
    let offset = 0
    while (this.#wordsWithClip < wanted && offset < words.length) {
      const batch = words.slice(offset, offset + TARGETS_PER_REQUEST)
      const { targets = [], skipped = [], exhausted } = await this.#ask(batch)
      const lists = new Map<string, readonly string[]>(skipped.map((word) => [word, []]))
      for (const target of targets) lists.set(target.identityId, await this.#follow(target))
      await this.#keep(lists)
      this.skipped.push(...skipped)
      if (lists.size === 0) return
      offset += exhausted === false ? lists.size : batch.length
    }
  }

  /** The clips of one word, with further pages of them for as long as none can be used. */
  async #follow(first: AnsweredTarget): Promise<string[]> {
    const word = first.identityId
    const clips = new Set(first.clipIds)
    const usable = () =>
      distinctUuids('clp_', clips).find((id) => this.#reusableFor.has(word) || !this.#taken.has(id))
    let last = first
    while (!usable() && last.hasMore && last.cursor <= LAST_CURSOR) {
      const { targets } = await this.#ask([word], last.cursor)
      const next = targets?.find(({ identityId }) => identityId === word)
      if (!next || !(next.cursor > last.cursor)) break
      for (const clip of next.clipIds) clips.add(clip)
      last = next
    }
    const chosen = usable()
    if (chosen) {
      this.#taken.add(chosen)
      this.#wordsWithClip += 1
    }
    return [...clips]
  }

  async #ask(words: readonly string[], cursor?: number): Promise<TargetClipsResponse> {
    const { space, supportLanguage, guard, signal } = this.#context
    guard()
    const limit = Math.min(words.length, ANSWERS_PER_REQUEST)
    const targets = words.map((targetId) => ({ targetId, count: candidatePageSize, cursor }))
    const request = [space, supportLanguage, limit, targets]
    const received = await requestQuery(
      ['target-clips-request', ...queryOwner(), contentGeneration(), ...request],
      (shared) => contentApi.targetClips(space, limit, targets, supportLanguage, shared),
      signal,
    )
    requireContentLanguage(received, supportLanguage)
    const answer: TargetClipsResponse = received
    const stampKey = `targets:${space}:${words}${cursor === undefined ? '' : `:${cursor}`}`
    await save(withSoundEntries(answer), { stampKey, space, guard })
    Object.assign(this.playbackByClip, answer.playbackByClip)
    return answer
  }

  async #keep(lists: ReadonlyMap<string, readonly string[]>): Promise<void> {
    const { space, guard } = this.#context
    await powerSyncDatabase.writeTransaction(async (transaction) => {
      guard()
      await replaceTargetClipLists(transaction, space, lists)
    })
    for (const word of lists.keys()) this.answered.add(word)
  }
}

async function loadSavedClipIds(space: string): Promise<Set<string>> {
  const saves = await powerSyncDatabase.getAll<{ clip_id: string }>(
    'SELECT clip_id FROM clip_saves WHERE space_id = ?',
    [space],
  )
  return new Set(saves.flatMap(({ clip_id }) => normalizeUuid(clip_id) ?? []))
}
