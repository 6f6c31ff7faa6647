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
const wholeReplicas = new WeakMap<FeedState, LearningReplica>()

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
  const replica = wholeReplicas.get(state) ?? replicaOf(state, () => true)
  wholeReplicas.set(state, replica)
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
