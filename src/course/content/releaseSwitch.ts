import { courseOutlinePath, currentPathSessionIndex } from '@/course/model/courseOutline'
import { coursePathPosition, pathSlots, type PathStage } from '@/course/model/coursePathPosition'
import type { CourseProgress } from '@/course/model/courseProgress'
import { releaseLesson, type CourseRelease } from '@/course/model/courseRelease'
import type { PathNavigation } from '@/course/model/pathNavigation'
import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { errorText } from '@/lib/errors/errorText'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import type { LocalSetting } from '@/lib/device/localSetting'
import { debugFail } from '@/lib/telemetry/debugLog'
import { prepareLessonAhead } from './prepareLessonAhead'

export type ReleaseSwitchInputs = {
  setting: LocalSetting<CourseRelease | null>
  /** What the setting holds. */
  usable: CourseRelease | null
  latest: CourseRelease
  /** Absent until progress and jumps have been read. */
  walker: PathWalker | undefined
  /** The access-token owner that all this belongs to. */
  owner: string
  /** A failure while nothing is usable yet, and null after a success. */
  onPreparationError(error: unknown): void
}

export type PathWalker = {
  progress: CourseProgress
  navigation: PathNavigation
  startingPoint: PathStage | null | undefined
}

/**
 * Makes a newer release the usable one, once the learner's next lesson of it is on the device. A run
 * that failed isn't repeated before the inputs change, or the application has been away.
 */
export function startReleaseSwitch(inputs: ReleaseSwitchInputs): () => void {
  const { usable, latest, walker } = inputs
  const isNew =
    usable?.releaseId !== latest.releaseId || usable.editionRevision !== latest.editionRevision
  if (!isNew || (usable && !walker)) return () => {}
  const lessonId = usable && walker ? nextLessonId(latest, walker) : undefined

  let run: AbortController | undefined
  const followEnvironment = () => {
    const { foreground, connected } = deviceEnvironment()
    if (lessonId !== undefined && (!foreground || connected === false)) {
      run?.abort()
      run = undefined
    } else if (!run) {
      run = new AbortController()
      void switchRelease(inputs, lessonId, run.signal)
    }
  }
  const unsubscribe = subscribeDeviceEnvironment(followEnvironment)
  followEnvironment()
  return () => {
    unsubscribe()
    run?.abort()
  }
}

async function switchRelease(
  { setting, usable, latest, owner, onPreparationError }: ReleaseSwitchInputs,
  lessonId: string | undefined,
  signal: AbortSignal,
): Promise<void> {
  try {
    if (lessonId !== undefined) await prepareLessonAhead(latest, lessonId, signal)
    if (signal.aborted || accessTokenOwner() !== owner) return
    await setting.set(latest).commit({ signal })
    if (!signal.aborted) onPreparationError(null)
  } catch (error) {
    if (signal.aborted) return
    if (!usable) onPreparationError(error)
    debugFail('courses', 'release_preparation_failed', {
      releaseId: latest.releaseId,
      reason: errorText(error),
    })
  }
}

/** The first open lesson of the learner's stage, which is the one that the path offers. */
function nextLessonId(release: CourseRelease, { progress, navigation, startingPoint }: PathWalker) {
  const outline = courseOutlinePath(release.manifest.directory)
  const slots = pathSlots(
    outline,
    coursePathPosition(outline, progress, null, startingPoint, navigation),
  )
  const next =
    slots[
      currentPathSessionIndex(
        slots,
        new Set(progress.completedLessons),
        new Set(navigation.skippedLessonIds),
      )
    ]
  return next && releaseLesson(release, next.lessonId)?.id
}
