// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import { saveCourseCompletion } from './courseCompletions'
import { eventually, setUpLearners } from './learner.fixture'
import { recordListening } from './learningEvents'
import { useProfileStudyTime } from './useProfileStudyTime'

const learners = setUpLearners()

it('grows with listening and with a lesson, as the server confirms them', async () => {
  const { userId, space, upload, atEnd } = await learners.signIn()
  const { result, unmount } = renderHook(() => useProfileStudyTime(userId, space))
  atEnd(unmount)
  // Reads settle some time after the event that renews them, so each total is waited for.
  const reaches = (ms: number) => eventually(() => expect(result.current.data?.totalMs).toBe(ms))
  // Waiting for 0 makes sure that the first read is done, so the later totals must come from
  // renewed reads.
  await reaches(0)
  upload()
  recordListening.emit({ spaceId: space, elapsedMs: 700, recordedAt: new Date().toISOString() })
  await reaches(700)
  await saveCourseCompletion(`${userId}:${space}`, 'first', { studyMs: 5000 } as CourseAttempt)
  // The lesson adds to the listening: 700 + 5000.
  await reaches(5700)
})
