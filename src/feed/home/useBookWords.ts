import { useMemo } from 'react'
import { getCachedFeedState } from '@/learning/progress/feedState'
import { cachedStudySnapshot } from '@/learning/study/reads/studySnapshotSource'
import { useStudySummary } from '@/learning/study/reads/useStudySummary'
import { asUuid } from '@/lib/ids/publicIds'
import { countBookWords, type BookWords, type LatestWords } from './counts/bookWords'

/**
 * The words of the chosen books, counted from what the device holds: the server's own figures lack
 * what is still to be sent. The whole vocabulary is fetched for it while `active`.
 */
export function useBookWords(
  spaceId: string,
  { met, results }: LatestWords,
  active: boolean,
): BookWords | undefined {
  const { data: summary } = useStudySummary(spaceId, active)
  const vocabulary = summary ? cachedStudySnapshot(spaceId)?.words : undefined
  // Each report of listening brings a new state, whose words are those of before.
  const state = getCachedFeedState(asUuid('spc_', spaceId) ?? '')
  const { identities, cards, knownIdentityIds } = state ?? {}
  return useMemo(
    () =>
      identities && cards && knownIdentityIds
        ? countBookWords({ identities, cards, knownIdentityIds }, vocabulary, { met, results })
        : undefined,
    [identities, cards, knownIdentityIds, vocabulary, met, results],
  )
}
