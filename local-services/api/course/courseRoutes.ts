import type { Sessions } from '../../auth/sessions.ts'
import { LANGUAGES, type Language } from '../../content/Content.ts'
import { type Answer, type Call, conditionalJson, header } from '../../http/call.ts'
import { invalid, notFound } from '../../http/errors.ts'
import { contentTypeOf } from '../../http/files.ts'
import { route } from '../../http/router.ts'
import { loadCoursePages, PAGE_ASSETS } from './coursePages.ts'
import type { CourseTickets } from './courseTickets.ts'
import type { LessonMedia } from './lessonMedia.ts'
import { courseRelease, publishedEdition, publishedLesson } from './publishedCourse.ts'

type Services = { sessions: Sessions; tickets: CourseTickets; lessonMedia: LessonMedia }

/** The release, its packages, and the pages that run lessons. */
export function courseRoutes({ sessions, tickets, lessonMedia }: Services) {
  async function admitToBuild(call: Call) {
    const cookie = tickets.admit(call)
    const { buildId, lesson } = await loadCoursePages()
    if (call.params.build !== buildId) throw notFound('No such build of the lesson page.')
    return { cookie, lesson }
  }

  return [
    route('GET', '/v1/courses/release', async (call) => {
      const query = call.url.searchParams
      if (query.get('contract') !== '1') throw invalid('Only contract 1 is published.')
      const release = await courseRelease(editionFor(query.get('supportLanguage') ?? 'zh-CN'))
      return conditionalJson(call, release, release.editionRevision)
    }),

    route('GET', '/v1/content/packages/:digest', (call) => {
      sessions.signedIn(call)
      for (const language of LANGUAGES) {
        const text = publishedEdition(language).packages.get(call.params.digest!)
        if (text) return { text, headers: { 'content-type': 'application/json' } }
      }
      throw notFound('No such package.')
    }),

    route('POST', '/v1/me/access/courses/:lesson', (call) => {
      sessions.signedIn(call)
      return { json: lessonMedia.grants(publishedLesson(call.params.lesson)) }
    }),

    route('POST', '/v1/course-web/sessions/:lesson', (call) => {
      const { accountId } = sessions.signedIn(call)
      const grants = lessonMedia.grants(publishedLesson(call.params.lesson))
      return { json: { ...tickets.issue(accountId), ...grants } }
    }),

    route('POST', '/course/session', (call) => ({ status: 204, headers: tickets.admit(call) })),

    route('GET', '/course/builds/:build/', async (call) => {
      const { cookie, lesson } = await admitToBuild(call)
      return call.url.searchParams.has('warm') ? { status: 204 } : page(lesson, cookie)
    }),
    route('GET', '/course/builds/:build/assets/:name', async (call) => {
      await admitToBuild(call)
      return asset(call)
    }),

    route('GET', '/course/text-feed/text-feed.html', async () =>
      page((await loadCoursePages()).textFeed),
    ),
    route('GET', '/course/text-feed/assets/:name', asset),

    route('GET', '/__preview__/lesson', (call) => {
      tickets.admit(call)
      const language = editionFor(header(call, 'accept-language'))
      return {
        json: lessonMedia.preview(publishedLesson(call.url.searchParams.get('id')), language),
      }
    }),
  ]
}

/** A language without an edition of its own reads the English one. */
const editionFor = (tag: string | undefined): Language =>
  LANGUAGES.find((each) => each === tag) ?? 'en'

function page(text: string, headers: Record<string, string> = {}): Answer {
  const security = { 'content-security-policy': "frame-ancestors 'self'" }
  return { text, headers: { 'content-type': 'text/html; charset=utf-8', ...security, ...headers } }
}

function asset({ params }: Call): Answer {
  const path = PAGE_ASSETS.get(params.name!)
  if (!path) throw notFound()
  return { file: { path, type: contentTypeOf(path), immutable: params.build !== undefined } }
}
