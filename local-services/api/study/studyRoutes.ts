import { conditionalJson } from '../../http/call.ts'
import { route } from '../../http/router.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import type { Dictionary } from '../dictionary/dictionary.ts'
import { readId } from '../ids.ts'
import type { Learning } from '../learning/learning.ts'
import { readLanguage } from '../requests.ts'
import { feedState } from './feedState.ts'
import { growth } from './growth.ts'
import { studySnapshot } from './studySnapshot.ts'

type Services = { learning: Learning; dictionary: Dictionary; rows: ReplicaRows }

/** The views of a learner's progress. None is stored: each is worked out when it is asked for. */
export function studyRoutes(services: Services) {
  const { learning, dictionary } = services
  const { spaces, lessons } = learning

  return [
    route('GET', '/v1/learning-spaces/:space/feed-state', async (call) => {
      await dictionary.whenComplete()
      return { json: feedState(spaces.of(call), learning, dictionary) }
    }),

    route('GET', '/v1/learning-spaces/:space/study', async (call) => {
      await dictionary.whenComplete()
      const space = spaces.of(call)
      const query = call.url.searchParams
      const language = readLanguage(query.get('supportLanguage') ?? space.language)
      const bookId = query.has('bookId') ? readId('wbk_', query.get('bookId')) : undefined
      const snapshot = studySnapshot(space, { language, bookId }, services)
      // The time moves on also when nothing else does, so it stays out of the tag.
      const asOf = space.calendar.now
      const answer = conditionalJson(call, { asOf, ...snapshot }, snapshot)
      return { ...answer, headers: { ...answer.headers, 'x-snapshot-as-of': asOf } }
    }),

    route('GET', '/v1/learning-spaces/:space/growth', (call) =>
      conditionalJson(call, growth(spaces.of(call), learning)),
    ),

    route('GET', '/v1/learning-spaces/:space/course-progress', (call) => {
      const records = lessons.list(spaces.of(call))
      return { json: { items: records.map((each) => ({ ...each, updatedAt: each.completedAt })) } }
    }),
  ]
}
