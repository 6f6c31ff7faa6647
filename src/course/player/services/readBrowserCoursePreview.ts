import { interfaceLanguage } from '@/i18n/translator'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { httpFetch } from '@/lib/http/httpFetch'
import type { CoursePreview } from '../host/protocol'

/** In a browser the page plays everything itself. The application's own origin says from where. */
export async function readBrowserCoursePreview(
  lessonId: string,
  signal: AbortSignal,
): Promise<CoursePreview> {
  const response = await httpFetch(`/__preview__/lesson?id=${encodeURIComponent(lessonId)}`, {
    headers: { 'Accept-Language': interfaceLanguage() },
    signal,
  })
  if (!response.ok) throw new LocalizedError('无法读取本机课程课件')
  return (await response.json()) as CoursePreview
}
