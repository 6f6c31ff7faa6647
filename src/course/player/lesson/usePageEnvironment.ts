import { useWindowDimensions } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { interfaceLanguage, publishedMessages } from '@/i18n/translator'
import { clipPreparation } from '@/platform/clip-preparation'
import { packagedFiles } from '@/platform/packaged-files'
import { useAppAppearance } from '@/ui/theme/appearance'
import { themeColor } from '@/ui/theme/themeValue'
import type { CourseEnvironment } from '../host/protocol'
import { nativeCourseVideoAvailable } from './useCourseVideo'

const COLOR_TOKENS = `canvas ink ink-secondary rule fill action action-soft action-foreground known
  known-soft danger danger-soft media clip-wash clip-sheet clip-ground ink-tertiary ink-quaternary
  shadow-ink known-foreground danger-foreground feed-progress-edge feed-progress-warm
  feed-progress-light feed-token-rim subtitle-surface subtitle-ink subtitle-reading subtitle-playing
  subtitle-group-default subtitle-group-linked subtitle-group-other subtitle-noun subtitle-verb
  subtitle-particle subtitle-auxiliary subtitle-adjective subtitle-adverb`.split(/\s+/)

type Surroundings = Omit<
  CourseEnvironment,
  'session' | 'lesson' | 'attemptId' | 'run' | 'active' | 'canPractice' | 'productGrading'
>

export const offersCompletionVideo = () =>
  nativeCourseVideoAvailable && clipPreparation.supportsCourseCompletionVideo

/** Tells how the application looks, and what it can do for the page. */
export function usePageEnvironment(): () => Surroundings {
  const appearance = useAppAppearance()
  const { fontScale } = useWindowDimensions()
  const { top, left, right } = useSafeAreaInsets()
  return () => {
    const language = interfaceLanguage()
    const sounds = clipPreparation.courseFeedbackOffered
    const colors = COLOR_TOKENS.map((token) => [token, themeColor(token, appearance)])
    return {
      language,
      messages: publishedMessages(language),
      colors: Object.fromEntries(colors.filter(([, color]) => color !== undefined)),
      appearance,
      fontScale,
      safeArea: { top, left, right },
      coachLimits: true,
      nativeCourseFeedback: sounds,
      nativeCourseSoundSet: (sounds && clipPreparation.supportsCourseSoundSet()) || undefined,
      nativeCourseSpeech: true,
      nativeCourseVideo: nativeCourseVideoAvailable || undefined,
      nativeCourseCompletionVideo: offersCompletionVideo() || undefined,
      packagedExitFox: packagedFiles.available || undefined,
    }
  }
}
