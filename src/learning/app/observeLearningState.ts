import type { QueryClient } from '@tanstack/react-query'
import { courseProgressKey, courseRecordsKey } from '@/learning/progress/courseRecords'
import { observeLearningQueries } from '@/learning/study/changes/observeLearningQueries'
import { observeWebAccountSnapshots } from '@/lib/query/webAccountSnapshot'
import type { RootObserver } from '@/lib/session/StateProvider'
import type { Stop } from '@/lib/state/stateScope'
// Commands of the last run may be waiting, and are applied only once their modules are loaded.
import '@/learning/reports/clipReportCommand'
import '@/learning/saves/clipFavoriteCommand'
import '@/learning/study/commands/bookSelection'
import '@/learning/study/commands/manualMastery'
import '@/learning/study/commands/personalWordbooks'
import '@/learning/study/commands/vocabularySaves'
import '@/learning/study/languagePreference'
import '@/learning/study/timeZonePreference'

/** Keeps what is cached of the learner's words and lessons current. */
export const observeLearningState: RootObserver = (client, [accountId]) => {
  if (!accountId) return () => {}
  const stops = [
    observeLearningQueries(client),
    observeWebAccountSnapshots(client),
    observeCourseRecords(client),
  ]
  return () => stops.forEach((stop) => stop())
}

/** Course progress is computed from the records, and again whenever they have been fetched. */
function observeCourseRecords(client: QueryClient): Stop {
  return client.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.action.type !== 'success' || event.action.manual) return
    const [name, scope] = event.query.queryKey
    if (name !== courseRecordsKey(scope)[0]) return
    void client.invalidateQueries({ queryKey: courseProgressKey(scope), exact: true })
  })
}
