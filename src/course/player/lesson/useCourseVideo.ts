import { useEffect, useState, useSyncExternalStore } from 'react'
import { browserApp } from '@/config/appEnvironment'
import { CourseVideo } from '../host/CourseVideo'

/** A browser's page plays its videos itself. */
export const nativeCourseVideoAvailable = !browserApp

/** The dependencies are those of the first render. */
export function useCourseVideo(dependencies: ConstructorParameters<typeof CourseVideo>[0]) {
  const [video] = useState(() => new CourseVideo(dependencies))
  useEffect(() => () => video.clear(), [video])
  const { control, material, source } = useSyncExternalStore(video.subscribe, video.getSnapshot)
  return { video, selection: control && source && { control, material, source } }
}
