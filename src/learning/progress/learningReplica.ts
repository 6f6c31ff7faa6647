import { appEnvironment } from '@/config/appEnvironment'
import { asPublicId, asUuid } from '@/lib/ids/publicIds'
import { readFeedState, type FeedState } from './feedState'
import { identityStateOf, type IdentityState } from './identityState'

/** The words of a space that are still to be learned or kept. */
export type LearningReplica = {
  timeZone: string
  pendingTimeZone?: string
  mediaBaseUrl: string
  items: readonly IdentityState[]
  knownIdentityIds: readonly string[]
}

// The feed asks every few seconds, and a vocabulary holds thousands of words.
const wholeReplicas = new WeakMap<FeedState['cards'], { of: FeedState; replica: LearningReplica }>()

/** What a replica is made of. The cache keeps each the same object for as long as it is unchanged. */
const SOURCES = [
  'identities',
  'masteredIds',
  'knownIdentityIds',
  'timeZone',
  'pendingTimeZone',
] as const

/** Null when the id names no space. With `identityIds`, only those words. */
export async function loadLearningReplica(
  space: string,
  identityIds?: readonly string[],
): Promise<LearningReplica | null> {
  if (!asUuid('spc_', space)) return null
  const state = await readFeedState(space)
  if (identityIds) {
    const wanted = new Set(identityIds.map((id) => asUuid('idn_', id)))
    return replicaOf(state, (uuid) => wanted.has(uuid))
  }
  // Every swipe reports listening, and so brings a new state whose words are those of before.
  const known = wholeReplicas.get(state.cards)
  if (known && SOURCES.every((source) => known.of[source] === state[source])) return known.replica
  const replica = replicaOf(state, () => true)
  wholeReplicas.set(state.cards, { of: state, replica })
  return replica
}

function replicaOf(state: FeedState, isWanted: (uuid: string) => boolean): LearningReplica {
  const mastered = new Set(state.masteredIds)
  const cards = new Map(state.cards.map((card) => [card.identity_id, card]))
  return {
    timeZone: state.timeZone,
    pendingTimeZone: state.pendingTimeZone ?? undefined,
    mediaBaseUrl: `${appEnvironment.mediaWorkerBaseUrl}/`,
    items: state.identities
      .filter(({ identity_id }) => isWanted(identity_id) && !mastered.has(identity_id))
      .flatMap((row) => identityStateOf(row, cards.get(row.identity_id)) ?? []),
    knownIdentityIds: state.knownIdentityIds
      .filter(isWanted)
      .flatMap((uuid) => asPublicId('idn_', uuid) ?? []),
  }
}
