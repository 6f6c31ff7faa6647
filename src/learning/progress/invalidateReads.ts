import { getSessionQueryClient } from '@/lib/query/accountSession'

/** The first words of the queries that hold something about the learner's progress. */
export const PROGRESS_READS = {
  feedState: 'account-feed-state',
  feedReplica: 'feed-replica',
  recallPool: 'recall-pool',
  growth: 'account-learning-growth',
  profileGrowth: 'profile-learning-growth',
  studySnapshot: 'study-snapshot',
  studyPages: 'study-local',
  studySummary: 'study-summary-web',
  recallEntry: 'recall-entry',
  dailyProgress: 'daily-progress',
  dailyTarget: 'daily-target',
  // The replica's reads, in whose keys these don't come first.
  streak: 'streak',
  studyTime: 'profile-study-time',
  accountBackup: 'account-backup',
} as const

const { recallEntry, dailyProgress, dailyTarget, streak, growth, profileGrowth } = PROGRESS_READS
const { feedState, recallPool } = PROGRESS_READS

/** The reads that count what happened today. */
export const DAILY_READS = [dailyProgress, dailyTarget, recallEntry, streak]
export const GROWTH_READS = [growth, profileGrowth]

/** Asks the server again for the words to learn, and counts them anew. */
export const renewWords = (): void =>
  invalidateReads({ first: [feedState, recallPool], anywhere: DAILY_READS })

type Words = readonly unknown[]

/** Invalidates the account's queries whose key begins with one of `first`, or holds one of `anywhere`. */
export function invalidateReads({
  first = [],
  anywhere = [],
}: {
  first?: Words
  anywhere?: Words
}) {
  const client = getSessionQueryClient()
  const predicate = ({ queryKey }: { queryKey: Words }) =>
    first.includes(queryKey[0]) || queryKey.some((part) => anywhere.includes(part))
  // These fetches go on, and would count as fresh although they may have read before the change.
  const overtaken = client
    .getQueryCache()
    .findAll({ predicate, fetchStatus: 'fetching' })
    .filter((query) => !query.isActive() || query.state.data === undefined)
  void client.invalidateQueries({ predicate })
  if (overtaken.length === 0) return
  void Promise.allSettled(overtaken.map(({ promise }) => promise)).then(() =>
    client.invalidateQueries({ predicate }),
  )
}
