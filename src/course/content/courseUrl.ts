import { courseWebBaseUrl } from '@/config/webSites'
import type { CoursePlayer } from '@/course/model/courseRelease'
import { isDigest } from '@/lib/valueChecks'

/** Carries the ticket on requests for the lesson page. */
export const COURSE_SESSION_HEADER = 'X-Mivelo-Course-Session'

/** Where the lesson pages are. Tokens and tickets go there, so nothing but plain https will do. */
export function courseUrl(base: string = courseWebBaseUrl ?? ''): string {
  const url = parseUrl(base)
  if (url?.protocol !== 'https:' || url.username || url.password) {
    throw new Error('Invalid course web origin.')
  }
  return url.href
}

export const hostedCourseOrigin = (): string => new URL(courseUrl()).origin

export function coursePlayerUrl({ buildId }: Pick<CoursePlayer, 'buildId'>, base?: string): string {
  const checked = courseUrl(base)
  if (!isDigest(buildId)) throw new Error('Invalid course player build.')
  return new URL(`/course/builds/${buildId}/`, checked).href
}

export function parseUrl(address: string, base?: string): URL | undefined {
  try {
    return new URL(address, base)
  } catch {
    return undefined
  }
}
