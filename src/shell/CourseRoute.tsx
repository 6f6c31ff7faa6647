import { useIsFocused, usePreventRemove } from 'expo-router'
import { useState, type ReactNode } from 'react'
import { useCourses } from '@/course/content/CourseProvider'
import { CourseWebView } from '@/course/player/lesson/CourseWebView'
import { BoundedFeedController } from '@/course/player/review/BoundedFeedController'
import { t } from '@/i18n/translator'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import { deviceEnvironment } from '@/lib/device/deviceEnvironment'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { usePresentNotice } from '@/ui/toasts/statusToasts'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { LearningRouteBoundary, useBack } from './learnerRoute'

/** The lesson that is open, or its review. Whoever comes here without one is led to the start. */
export function CourseRoute() {
  const { openedCourse } = useCourses()
  const [cameWithLesson] = useState(openedCourse !== null)
  return cameWithLesson ? <OpenLesson /> : <LearningRouteBoundary />
}

function OpenLesson() {
  const { openedCourse, reviewingLessonId, requestExit, abortLesson, startReview, leaveReview } =
    useCourses()
  const { learning, session } = useLearningSetup()
  const visible = useIsFocused()
  const back = useBack()
  const presentNotice = usePresentNotice()
  usePreventRemove(openedCourse !== null, ({ repeat }) => {
    void requestExit().then((leaves) => leaves && repeat())
  })
  if (!openedCourse || !learning) return null

  const lessonId = openedCourse.lesson.id
  const onFailure = () => {
    if (!abortLesson(lessonId)) return
    presentNotice({
      label: deviceEnvironment().connected === false ? t('联网后再试') : t('课程已中断'),
      duration: nativeVisualTokens.networkNotice.failureDurationMs,
    })
    back()
  }
  const onLeave = () => {
    leaveReview()
    back()
  }
  return (
    <CourseScreen>
      {reviewingLessonId === null ? (
        <CourseWebView
          key={lessonId}
          {...openedCourse}
          visible={visible}
          onPath={back}
          onFailure={onFailure}
          onPractice={startReview}
        />
      ) : (
        <BoundedFeedController
          spaceId={learning.scopeId}
          userId={session?.user.id ?? null}
          lessonId={reviewingLessonId}
          visible={visible}
          onLeave={onLeave}
        />
      )}
    </CourseScreen>
  )
}

/** The page keeps clear of the other edges itself. */
function CourseScreen({ children }: { children: ReactNode }) {
  return (
    <SafeAreaView edges={['bottom']} className="flex-1 bg-canvas">
      {children}
    </SafeAreaView>
  )
}
