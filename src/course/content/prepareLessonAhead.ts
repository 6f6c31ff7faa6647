import { appEnvironment } from '@/config/appEnvironment'
import { releaseLesson, type CourseRelease } from '@/course/model/courseRelease'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { courseDocumentSessionQuery, courseRendererWarmQuery } from './courseDocument'
import { courseResource } from './courseResource'
import { preloadCourseSpeech } from './courseSpeech'
import { hostedCourseOrigin } from './courseUrl'
import {
  coursePlaybackSource,
  courseVideoPreloadWindow,
  downloadCourseVideo,
  type CourseVideoWindow,
} from './courseVideo'

/** Gets what a lesson needs first: its package, its page, its first video and its first sounds. */
export async function prepareLessonAhead(
  release: CourseRelease,
  lessonId: string,
  signal: AbortSignal,
): Promise<void> {
  const entry = releaseLesson(release, lessonId)
  if (!entry || signal.aborted) return
  const client = getSessionQueryClient()
  const owner = accessTokenOwner()
  const origin = hostedCourseOrigin()
  const isCurrent = () => !signal.aborted && accessTokenOwner() === owner
  const granting = client.fetchQuery(courseDocumentSessionQuery(owner, origin, lessonId))
  granting.catch(() => {}) // a lesson without a video, on a page that is warm, never waits for it

  const prepareVideo = async (window: CourseVideoWindow) => {
    const { mediaPlayback } = await granting
    const base = appEnvironment.mediaWorkerBaseUrl
    const source = coursePlaybackSource(base, window, mediaPlayback)
    if (isCurrent() && (source || !mediaPlayback))
      await downloadCourseVideo(base, window.digest, { signal, source })
  }
  const prepareCards = async () => {
    const { value: lesson } = await courseResource(lessonId, entry.descriptor).prepare()
    if (!isCurrent()) return
    const [window] = courseVideoPreloadWindow(lesson.cards, 0)
    await Promise.all([
      preloadCourseSpeech(lesson.cards[0], signal, lesson.id),
      window && prepareVideo(window),
    ])
  }
  const warmPage = async () => {
    const { buildId } = release.manifest.player
    const warmUp = courseRendererWarmQuery({ owner, origin, buildId, lessonId, signal })
    // A running warm-up is aborted together with the preparation that began it. So wait for its
    // end, and fetch again.
    if (client.isFetching({ queryKey: warmUp.queryKey }) > 0)
      await client.fetchQuery(warmUp).catch(() => {})
    if (isCurrent()) await client.fetchQuery(warmUp)
  }
  await Promise.all([prepareCards(), warmPage()])
}
