/*
 * Gives a cache entry a single contract, remembered by the entry object itself. When the entry is
 * dropped and built anew, the next call makes a new contract. The paged query's shared members and
 * the caller's moves are joined and put under the given policy.
 */
import { queryScope } from '@/lib/query/accountState'
import { scopedContract, type ContractPolicy } from '@/lib/state/scopedContract'
import type { PagedQuery, PagesKind } from './PagedQuery'
import { pageFault } from './pageFault'

type PagesBinding<Contract> = {
  kind: PagesKind
  policy: ContractPolicy<'snapshot' | 'subscribe' | 'reset' | keyof Contract>
  moves: Partial<Contract>
}

const bound = new WeakMap<object, { kind: PagesKind; contract: object }>()

/** The one contract of a cache entry: the one that it has already, or else one with these moves. */
export function bindPages<Contract extends object, Page, Item, Cursor>(
  paged: PagedQuery<Page, Item, Cursor>,
  { kind, policy, moves }: PagesBinding<Contract>,
): Contract {
  const entry = paged.entry()
  const known = bound.get(entry)
  if (known && known.kind !== kind) throw pageFault('page-kind-conflict')
  // The caller's own paged query and moves are dropped here; the first ones go on serving this
  // entry.
  if (known) return known.contract as Contract

  const { client, assertCurrent, snapshot, subscribe, reset } = paged
  const members = { snapshot, subscribe, reset, ...moves }
  const contract = scopedContract(queryScope(client, assertCurrent), members, policy)
  bound.set(entry, { kind, contract })
  return contract as Contract
}
