import type { OpenedCourse } from '@/course/content/courseLessonQuery'
import { useCourses } from '@/course/content/CourseProvider'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import { CourseDocumentView, type CourseDocumentViewProps } from './CourseDocumentView'

type CourseWebViewProps = OpenedCourse &
  Pick<CourseDocumentViewProps, 'visible' | 'onPath' | 'onFailure' | 'onPractice'>

/** Joins the lesson page with the course state. Every opening gets a fresh page. */
export function CourseWebView(props: CourseWebViewProps) {
  const courses = useCourses()
  const { learning } = useLearningSetup()
  const lessonId = props.lesson.id
  const attemptId = courses.courseAttemptId ?? undefined
  return (
    <CourseDocumentView
      key={attemptId ?? lessonId}
      {...props}
      attemptId={attemptId}
      spaceId={learning?.scopeId ?? ''}
      overlayOpen={courses.overlayOpen}
      entryBlocked={courses.entryPhase === 'grace' || courses.entryPhase === 'visible'}
      onCardShown={courses.noteShownCard}
      completeCourse={courses.completeCourse}
      leaveReview={courses.leaveReview}
      onEntryResult={(ready) => courses.finishEntry(lessonId, ready, attemptId)}
      onInteractive={() => courses.entryInteractive(lessonId, attemptId)}
      onWebViewEvent={(event) => courses.entryWebViewEvent(lessonId, event)}
    />
  )
}
