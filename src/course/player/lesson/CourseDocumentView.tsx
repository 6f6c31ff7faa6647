import { View } from 'react-native'
import type { OpenedCourse } from '@/course/content/courseLessonQuery'
import { parseUrl } from '@/course/content/courseUrl'
import { WebView } from '@/platform/web-view'
import type { HostContext } from '../host/HostContext'
import { COURSE_SESSION_PATH, DOCUMENT_POLICY_SCRIPT } from '../host/pageScripts'
import { CourseVideoSurface } from './CourseVideoSurface'
import { useCourseDocumentState } from './useCourseDocumentState'
import { nativeCourseVideoAvailable } from './useCourseVideo'
import { usePageHost } from './usePageHost'

export type CourseDocumentViewProps = OpenedCourse &
  Pick<HostContext, 'spaceId' | 'completeCourse' | 'leaveReview' | 'onPath' | 'onPractice'> & {
    /** Without one, no product events are recorded. */
    attemptId?: string
    /** Its route is in front. */
    visible: boolean
    /** The learner is being asked whether to leave. */
    overlayOpen: boolean
    /** The loader covers the screen. */
    entryBlocked?: boolean
    onFailure(): void
    /** The page is ready, or never will be. */
    onEntryResult?(ready: boolean): void
    onInteractive?(): void
    onCardShown?(cardId: string): void
    /** Where the page's start stands. "first-card" comes again with every later card. */
    onWebViewEvent?(event: 'load' | 'first-card'): void
  }

/** The lesson page over its video, covered until it is ready. It serves one opening: key it by that. */
export function CourseDocumentView(props: CourseDocumentViewProps) {
  const { lesson, visible, overlayOpen } = props
  const state = useCourseDocumentState(props)
  const { attachView, source, ready, stopped, onScreen } = state
  const { events, selection, reportVideo } = usePageHost(props, state)
  return (
    <View className="flex-1 bg-canvas">
      {source && selection && (
        <CourseVideoSurface
          key={selection.control.id}
          {...selection}
          active={visible && !overlayOpen}
          revealed={ready && onScreen}
          report={reportVideo}
        />
      )}
      {source && (
        <WebView
          ref={attachView}
          testID="course-webview"
          label={lesson.title}
          source={source}
          admissionUrl={new URL(COURSE_SESSION_PATH, source.uri).href}
          documentScript={DOCUMENT_POLICY_SCRIPT}
          transparent={nativeCourseVideoAvailable}
          allowsNavigation={(url) =>
            url === 'about:blank' || parseUrl(url)?.origin === new URL(source.uri).origin
          }
          {...events}
        />
      )}
      {!ready && !stopped && (
        <View testID="course-document-loading" className="absolute inset-0 bg-canvas" />
      )}
    </View>
  )
}
