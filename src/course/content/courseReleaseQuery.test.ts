/*
 * Runs the release query against a local application, counting requests by the etag header that
 * each one sends.
 */
import { expect, it } from 'vitest'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { setUpApplication } from '../../../local-services/application.ts'
import { courseReleaseQuery, requestCourseReleaseAhead } from './courseReleaseQuery'

const application = setUpApplication()

it('takes a release that was asked for ahead, once, and asks anew if that has failed', async () => {
  // One status for each expected request; the 503 meets the early request for zh-Hant.
  const statuses = [200, 200, 503, 200]
  const asked: (string | undefined)[] = []
  application.control.plan(({ path, incoming }) => {
    if (path !== '/v1/courses/release') return
    asked.push(incoming.headers['if-none-match'])
    const status = statuses.shift()
    return status === 200 ? undefined : { status }
  })
  const read = (language: string) =>
    getSessionQueryClient().fetchQuery({ ...courseReleaseQuery(language), staleTime: 0 })

  requestCourseReleaseAhead('en')
  const { releaseId } = await read('en')
  expect(asked).toEqual([undefined])
  await read('en')
  expect(asked).toEqual([undefined, expect.any(String)])

  requestCourseReleaseAhead('zh-Hant')
  expect((await read('zh-Hant')).releaseId).toBe(releaseId)
  // Two requests for en, then the failed early one and its replacement.
  expect(asked).toHaveLength(4)
})
