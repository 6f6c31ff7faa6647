import type { QueryClient } from '@tanstack/react-query'
import { asRecord, isFilled } from '@/lib/valueChecks'
import { detailIdsOf, studyScopeOf } from './studyScopeOf'

/** The words whose entries the cached detail queries show. A trim of the dictionary keeps them. */
export function cachedStudyIdentities(client: QueryClient): string[] {
  return client
    .getQueryCache()
    .getAll()
    .flatMap((query) => {
      const ids = detailIdsOf(studyScopeOf(query))
      return ids ? [...ids, ...identitiesIn(query.state.data)] : []
    })
}

/** The data is one lookup's result, or a list of items that each hold one. */
function identitiesIn(data: unknown): string[] {
  const results = Array.isArray(data) ? data.map((item) => asRecord(item).result) : [data]
  return results
    .flatMap((result) => asRecord(result).entries)
    .map((entry) => asRecord(entry).identityId)
    .filter(isFilled)
}
