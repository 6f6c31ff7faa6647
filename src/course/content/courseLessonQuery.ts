/*
 * Opens a lesson in one query: it picks a release, gets a grant for the page, loads the package
 * and joins them into what the page needs. Each awaited step is followed by a check that the
 * opening is still wanted by the same token owner, so a result never mixes two accounts.
 * Observers, when given, time the stages along the way.
 */
import { queryOptions, type QueryClient } from '@tanstack/react-query'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import { releaseLesson, type CoursePlayer, type CourseRelease } from '@/course/model/courseRelease'
import type { ContentResource } from '@/course/packages/createContentResource'
import { interfaceLanguage, t } from '@/i18n/translator'
import { deviceEnvironment } from '@/lib/device/deviceEnvironment'
import { abortError } from '@/lib/errors/abortError'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { accessTokenOwner, currentAccountId } from '@/lib/http/accessTokens'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { queryCompletion } from '@/lib/query/reads'
import { courseDocumentSessionQuery, type CourseDocument } from './courseDocument'
import { courseReleaseQuery } from './courseReleaseQuery'
import { courseResource, loadCourseLesson } from './courseResource'
import { hostedCourseOrigin } from './courseUrl'
import { withSharedWindows } from './withSharedWindows'

/** All that the lesson page needs. */
export type OpenedCourse = {
  lesson: CourseEnvelope
  player: CoursePlayer
  document?: CourseDocument
}

/** Begins to time one stage of an opening, and gives what ends it. */
export type StageObserver = (stage: string) => (() => void) | undefined

type Opening = { lessonId: string; release?: CourseRelease | null; observeStage?: StageObserver }

/**
 * A prefix of each lesson's key, so it matches every lesson and language of the scope.
 */
export const courseLessonsKey = (scope: string) => ['course-lesson', scope] as const

/** Release, grant and package, in this order: nothing is fetched for a lesson that is refused. */
export function courseLessonQuery(scope: string, opening: Opening) {
  const { lessonId, observeStage } = opening
  const language = interfaceLanguage()
  return queryOptions({
    queryKey: [...courseLessonsKey(scope), lessonId, language],
    staleTime: 0,
    networkMode: 'always',
    retry: false,
    async queryFn({ client, signal }): Promise<OpenedCourse> {
      // The query runs in any network mode, so it has to refuse by itself when offline. An unknown
      // connection state goes on.
      if (deviceEnvironment().connected === false) throw new LocalizedError('联网后再试')
      const owner = accessTokenOwner()
      const whileWanted = async <Result>(step: Promise<Result>) => {
        const result = await step
        if (signal.aborted || accessTokenOwner() !== owner)
          throw abortError('Course opening cancelled.')
        return result
      }

      const release = await whileWanted(loadRelease(client, language, opening))
      const entry = releaseLesson(release, lessonId)
      if (!entry) throw new Error(t('课程页面暂不可用，请重试。'))
      const resource = courseResource(lessonId, entry.descriptor)
      resource.prioritize()

      const origin = hostedCourseOrigin()
      const grant = await whileWanted(
        during(
          observeStage?.('access_request'),
          client.fetchQuery(courseDocumentSessionQuery(owner, origin, lessonId)),
        ),
      )
      const envelope = await whileWanted(
        during(
          observeStage && observePackage(resource, observeStage),
          loadCourseLesson(lessonId, entry.descriptor, signal),
        ),
      )
      return {
        lesson: withSharedWindows(envelope, grant.playbackWindows),
        player: release.manifest.player,
        document: { origin, owner, grant },
      }
    },
  })
}

/** A grant is made for the newest release, so whoever is signed in asks for that one. */
async function loadRelease(
  client: QueryClient,
  language: string,
  { lessonId, release, observeStage }: Opening,
): Promise<CourseRelease> {
  const options = courseReleaseQuery(language)
  // Gives the cache entry without fetching, so its data can be read before and after the request.
  const query = client.getQueryCache().build<CourseRelease>(client, options)
  const signedIn = currentAccountId() !== null
  const known = signedIn ? undefined : (release ?? query.state.data)
  const fetching = queryCompletion(
    query,
    client.fetchQuery(signedIn ? { ...options, staleTime: 0 } : options),
  )
  if (known && releaseLesson(known, lessonId)) {
    // The refresh goes on unawaited, and its failure must not become an unhandled rejection.
    fetching.catch(() => {})
    return known
  }
  try {
    return await during(observeStage?.('release_request'), fetching)
  } catch (error) {
    // Only someone signed out may fall back to the cached release, and only after a recoverable
    // network error.
    if (signedIn || !query.state.data || !isRecoverableNetworkError(error)) throw error
    return query.state.data
  }
}

/** Times the whole preparation, and its download apart. */
function observePackage({ progress }: ContentResource<unknown>, observeStage: StageObserver) {
  const endPreparation = observeStage('package_prepare')
  let download: { end?: () => void } | undefined
  const follow = (downloading: boolean) => {
    if (!downloading) download?.end?.()
    // Repeated progress while downloading keeps the one timer. The wrapper object marks the stage
    // as begun even when the observer returned nothing to end it.
    download = downloading ? (download ?? { end: observeStage('package_download') }) : undefined
  }
  const look = () => follow(progress.snapshot().data?.value.phase === 'downloading')
  const unsubscribe = progress.subscribe(look)
  // The download may have begun before the subscription, which reports only later changes.
  look()
  return () => {
    unsubscribe()
    // Ends the download stage if the work stopped in the middle of it.
    follow(false)
    endPreparation?.()
  }
}

/**
 * The stage ends on failure too. Callers' arguments are evaluated in order, so the stage begins
 * before the work does.
 */
const during = <Result>(endStage: (() => void) | undefined, work: Promise<Result>) =>
  work.finally(endStage)
