/*
 * Describes a lesson package as a content resource and reads it, with the descriptor fixing which
 * revision is meant.
 */
import type { ContentDescriptor } from '@/course/model/contentDescriptor'
import { decodeCourseEnvelope, type CourseEnvelope } from '@/course/model/courseEnvelope'
import { contentFilePorts } from '@/course/packages/contentFilePorts'
import {
  createContentResource,
  type ContentResource,
} from '@/course/packages/createContentResource'

/** The package of one published revision of a lesson. */
export function courseResource(
  lessonId: string,
  descriptor: ContentDescriptor,
): ContentResource<CourseEnvelope> {
  return createContentResource(
    {
      key: `course/${lessonId}/${descriptor.sha256}`,
      // The descriptor is already known, so nothing has to be looked up.
      resolve: async () => descriptor,
      // Text that isn't JSON throws here, before the envelope is decoded for this lesson.
      decode: (text) => decodeCourseEnvelope(JSON.parse(text), lessonId),
    },
    contentFilePorts,
  )
}

export async function loadCourseLesson(
  lessonId: string,
  descriptor: ContentDescriptor,
  signal?: AbortSignal,
): Promise<CourseEnvelope> {
  return (await courseResource(lessonId, descriptor).read.get({ signal })).value
}
