import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { CourseRelease, ReleaseLesson } from '@/course/model/courseRelease'
import type { Language } from '../../content/Content.ts'
import { buildCourse, type CourseEdition } from '../../content/course/buildCourse.ts'
import { courseLibrary } from '../../content/course/courseLibrary.ts'
import { sha256 } from '../../http/call.ts'
import { notFound } from '../../http/errors.ts'
import { loadCoursePages } from './coursePages.ts'

type PublishedEdition = CourseEdition & {
  entries: ReleaseLesson[]
  /** The lessons' JSON texts, by digest. */
  packages: ReadonlyMap<string, string>
}

const editions = new Map<Language, PublishedEdition>()

/** The course in one language, written out when it is first asked for. */
export function publishedEdition(language: Language): PublishedEdition {
  const edition = editions.get(language) ?? publish(buildCourse(language, courseLibrary))
  editions.set(language, edition)
  return edition
}

/** There is one release. Every change to a lesson or to the page makes another edition of it. */
export async function courseRelease(language: Language): Promise<CourseRelease> {
  const { directory, entries: lessons } = publishedEdition(language)
  const player = { buildId: (await loadCoursePages()).buildId, hostVersion: 1 }
  const manifest = { schemaVersion: 1, player, lessons, directory } as const
  return { releaseId: '1', editionRevision: sha256(JSON.stringify(manifest)), manifest }
}

export function publishedLesson(lessonId: unknown, language: Language = 'en'): CourseEnvelope {
  const lesson = publishedEdition(language).lessons.find(({ id }) => id === lessonId)
  if (!lesson) throw notFound('No such lesson.')
  return lesson
}

function publish(edition: CourseEdition): PublishedEdition {
  const packages = new Map<string, string>()
  const entries = edition.lessons.map((lesson): ReleaseLesson => {
    const { id, title, revision, cards } = lesson
    const text = JSON.stringify(lesson)
    const digest = sha256(text)
    packages.set(digest, text)
    return {
      id,
      title,
      revision,
      cardRevisions: Object.fromEntries(cards.map((card) => [card.id, card.revision])),
      descriptor: {
        sha256: digest,
        revision: digest,
        byteCount: Buffer.byteLength(text),
        url: `/v1/content/packages/${digest}`,
      },
    }
  })
  return { ...edition, entries, packages }
}
