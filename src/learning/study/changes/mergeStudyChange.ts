import { cachePolicy } from '@/lib/query/cachePolicy'
import type { StudyChange } from '@/lib/replica/studyChanges'

const { maxChangedIdentities } = cachePolicy.study

/** The queue with one more change. A change that names too many words means the whole space. */
export function mergeStudyChange(
  queue: readonly StudyChange[],
  change: StudyChange,
): StudyChange[] {
  // A queued 'scope' entry absorbs later changes of any kind for its space and language. A 'scope'
  // change that arrives after a 'state' entry gets an entry of its own.
  const queued = queue.find(
    ({ spaceId, language, kind }) =>
      spaceId === change.spaceId &&
      language === change.language &&
      (kind === change.kind || kind === 'scope'),
  )
  const identityIds = union(queued?.identityIds, change.identityIds)
  // An entry that is already 'scope' stays so, however few words the new change names.
  const kind = identityIds.length > maxChangedIdentities ? 'scope' : (queued ?? change).kind
  const merged: StudyChange = {
    ...change,
    kind,
    identityIds: kind === 'scope' ? undefined : identityIds,
    traceIds: union(queued?.traceIds, change.traceIds).slice(-maxChangedIdentities),
  }
  // The merged entry keeps its place, and the queue passed in isn't modified.
  return queued ? queue.map((each) => (each === queued ? merged : each)) : [...queue, merged]
}

const union = (left: readonly string[] = [], right: readonly string[] = []) => [
  ...new Set([...left, ...right]),
]
