import { queryOptions } from '@tanstack/react-query'
import { loadCourseLesson } from '@/course/content/courseResource'
import type { ReleaseLesson } from '@/course/model/courseRelease'
import { appApi } from '@/lib/app-api/appApi'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { chapterGuideContent } from './chapterGuideContent'

/** Never fresh: the server is asked each time whether the learner may see this lesson. */
export function chapterGuideLessonQuery({
  id,
  descriptor,
}: Pick<ReleaseLesson, 'id' | 'descriptor'>) {
  return queryOptions({
    queryKey: ['chapter-guide-lesson', ...queryOwner(), id, descriptor.sha256],
    staleTime: 0,
    meta: { languageIndependent: true },
    async queryFn({ signal }) {
      const assertWanted = queryGuard(signal)
      await appApi.authorizeCourse(id, signal)
      assertWanted()
      // Without the signal: a download that has begun is of use to the lesson itself.
      const lesson = await loadCourseLesson(id, descriptor)
      assertWanted()
      return chapterGuideContent(id, lesson)
    },
  })
}
