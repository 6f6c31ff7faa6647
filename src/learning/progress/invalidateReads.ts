import { getSessionQueryClient } from '@/lib/query/accountSession'

/** The reads that count what happened today. Their word may stand anywhere in a key. */
export const DAILY_READS = ['daily-progress', 'daily-target', 'recall-entry', 'streak']
export const GROWTH_READS = ['account-learning-growth', 'profile-learning-growth']
export const STUDY_TIME_READ = 'profile-study-time'

type Words = readonly unknown[]

/** Makes the account's queries old whose key begins with one of some words, or holds one. */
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
