import { asRecord, isDigest } from '@/lib/valueChecks'
import { rule } from './cardRule'
import { isNamed, isRevision } from './catalogRule'
import {
  contentPackagePath,
  isContentDescriptor,
  type ContentDescriptor,
} from './contentDescriptor'
import { parseCourseDirectory, type CourseDirectory } from './courseDirectory'
import type { CourseEnvelope } from './courseEnvelope'
import { COURSE_HOST_VERSION } from './courseHost'

/** The whole course as the server published it at one time, without the lessons' cards. */
export type CourseRelease = {
  releaseId: string
  /** Tells apart two editions of one release. */
  editionRevision?: unknown
  manifest: {
    schemaVersion: 1
    player: CoursePlayer
    lessons: readonly ReleaseLesson[]
    directory: CourseDirectory
  }
}

/** The build of the web page that runs lessons. */
export type CoursePlayer = { buildId: string; hostVersion: number }

export type ReleaseLesson = {
  id: string
  title: string
  artworkId?: string
  revision: number
  cardRevisions: Readonly<Record<string, number>>
  descriptor: ContentDescriptor
}

/** What the path shows. Only a lesson that is open has its cards. */
export type CourseCatalog = {
  directory: CourseDirectory
  lessons: readonly (CourseEnvelope & Partial<ReleaseLesson>)[]
}

export const EMPTY_COURSE_CATALOG: CourseCatalog = Object.freeze({
  directory: Object.freeze({ schemaVersion: 1, courses: [] }),
  lessons: [],
})

/** The value itself when this application can use it as a release. */
export function parseCourseRelease(value: unknown): CourseRelease {
  const { releaseId, manifest } = asRecord(value)
  const { schemaVersion, player, lessons, directory } = asRecord(manifest)
  const { buildId, hostVersion } = asRecord(player)
  rule(
    typeof releaseId === 'string' &&
      /^[1-9]\d*$/.test(releaseId) &&
      schemaVersion === 1 &&
      isDigest(buildId) &&
      hostVersion === COURSE_HOST_VERSION &&
      Array.isArray(lessons),
    'Unsupported course release.',
  )
  rule(lessons.every(isReleaseLesson), 'Invalid published course descriptor.')
  parseCourseDirectory(
    directory,
    lessons.map(({ id }) => id),
  )
  return value as CourseRelease
}

export function releaseCatalog(release?: CourseRelease | null): CourseCatalog {
  if (!release) return EMPTY_COURSE_CATALOG
  const { directory, lessons } = release.manifest
  return { directory, lessons: lessons.map((lesson) => ({ ...lesson, cards: [] })) }
}

export function releaseLesson(
  { manifest }: CourseRelease,
  lessonId: string,
): ReleaseLesson | undefined {
  return manifest.lessons.find(({ id }) => id === lessonId)
}

function isReleaseLesson(lesson: unknown): lesson is ReleaseLesson {
  return (
    isNamed(lesson) &&
    isRevision(lesson.revision) &&
    Object.keys(asRecord(lesson.cardRevisions)).length > 0 &&
    isContentDescriptor(lesson.descriptor) &&
    lesson.descriptor.url === contentPackagePath(lesson.descriptor.sha256)
  )
}
