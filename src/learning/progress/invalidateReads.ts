import { getSessionQueryClient } from '@/lib/query/accountSession'

/** The reads that count what happened today. Their names may stand anywhere in a query key. */
export const DAILY_READS = ['daily-progress', 'daily-target', 'recall-entry', 'streak']
export const GROWTH_READS = ['account-learning-growth', 'profile-learning-growth']
export const STUDY_TIME_READ = 'profile-study-time'

type Words = readonly unknown[]

/** Invalidates the account's queries whose key begins with one of `first`, or holds one of `anywhere`. */
export function invalidateReads({
  first = [],
  anywhere = [],
}: {
  first?: Words
  anywhere?: Words
}) {
  void getSessionQueryClient().invalidateQueries({
    predicate: ({ queryKey }) =>
      first.includes(queryKey[0]) || queryKey.some((part) => anywhere.includes(part)),
  })
}
