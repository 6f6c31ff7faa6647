import type { Query } from '@tanstack/react-query'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'
import type { Stop } from '@/lib/state/stateScope'

type Change<T> = (copy: T) => Partial<T>

/**
 * The cached copies of something that the server holds for each learning space. `name` begins their
 * keys, in which the query owner and the space follow. Spaces are named by their UUIDs here.
 */
export function spaceCopies<T extends object>(name: string) {
  const requests = new Set<{ space: string; changes: Change<T>[] }>()
  const held = new Set<{ space: string; change: Change<T> }>()

  // Callers name a space by its public id or by its UUID, and each name has an entry of its own.
  const queriesOf = (space: string) =>
    getSessionQueryClient()
      .getQueryCache()
      .findAll({
        queryKey: [name, ...queryOwner()],
        predicate: ({ queryKey }) => asUuid('spc_', String(queryKey.at(-1))) === space,
      }) as unknown as Query<T>[]

  /** Changes what is cached, and what is on its way. A copy's age stays as it was. */
  function patch(space: string, change: Change<T>): void {
    for (const request of requests) if (request.space === space) request.changes.push(change)
    for (const query of queriesOf(space)) {
      const { data } = query.state
      if (data) query.setState({ data: { ...data, ...change(data) } })
    }
  }

  return {
    /** The cached copy, however old. */
    get: (space: string): T | undefined =>
      queriesOf(space).find(({ state }) => state.data)?.state.data,

    patch,

    /** Patches every later answer too, until the function that this gives is called. */
    hold(space: string, change: Change<T>): Stop {
      const entry = { space, change }
      held.add(entry)
      patch(space, change)
      return () => void held.delete(entry)
    },

    /** The answer may lack what was patched while it was on its way, so that is laid over it. */
    async request(space: string, ask: () => Promise<T>): Promise<T> {
      const changes = [...held].flatMap((entry) => (entry.space === space ? entry.change : []))
      const request = { space, changes }
      requests.add(request)
      try {
        const answer = await ask()
        return request.changes.reduce((copy, change) => ({ ...copy, ...change(copy) }), answer)
      } finally {
        requests.delete(request)
      }
    },
  }
}
