import { useCourses } from '@/course/content/CourseProvider'
import { KanaChartController } from '@/course/kana/KanaChartController'
import { ChapterGuideController } from './guide/ChapterGuideController'
import { LearningPathPattern } from './LearningPathPattern'
import { sectionArtwork } from './model/pathNodeStates'
import { useLearningPath, type PathHost } from './useLearningPath'

/** The first tab. A guest can look at all of it, and is asked to sign in for a lesson. */
export function LearningPathController(host: PathHost) {
  const courses = useCourses()
  const { pattern, guide, chart } = useLearningPath(courses, host)
  return (
    <>
      <LearningPathPattern {...pattern} />
      {guide && (
        <ChapterGuideController
          key={guide.section.id}
          {...guide}
          release={courses.publishedRelease}
          artwork={sectionArtwork(guide.section, pattern.nodeStates)}
          accountRequired={host.onRequireAccount !== undefined}
        />
      )}
      {chart && <KanaChartController {...chart} />}
    </>
  )
}
