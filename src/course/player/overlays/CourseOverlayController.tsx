/*
 * Draws the entry loader, the exit sheet and the save notice next to each other. Each part reads
 * the course state by itself and decides whether to appear; only the route is handed down. The
 * sheet and the notice also remember something between renders: the last question asked, and
 * whether a retry is under way.
 */
import { useState } from 'react'
import { useCourses } from '@/course/content/CourseProvider'
import { useLearningNavigation } from '@/learning/app/LearningNavigation'
import { CourseEntryLoader } from './CourseEntryLoader'
import { CourseExitConfirmation } from './CourseExitConfirmation'
import { CourseSaveNotice } from './CourseSaveNotice'

/** What the course draws above every screen. `routePath` is the route in front. */
export function CourseOverlayController({ routePath }: { routePath: string }) {
  return (
    <>
      <EntryLoader routePath={routePath} />
      <ExitConfirmation />
      <SaveNotice routePath={routePath} />
    </>
  )
}

function EntryLoader({ routePath }: { routePath: string }) {
  const { entryPhase } = useCourses()
  const { activeTab } = useLearningNavigation()
  const isOnCourse = routePath === '/lesson' || (routePath === '/' && activeTab === 'path')
  if (!isOnCourse || entryPhase === null || entryPhase === 'grace') return null
  return <CourseEntryLoader leaving={entryPhase !== 'visible'} fast={entryPhase === 'fast'} />
}

function ExitConfirmation() {
  const { exitLessonId, catalog, progress, cancelExit, confirmExit } = useCourses()
  const lesson = catalog.lessons.find(({ id }) => id === exitLessonId)
  // Without a lesson or an attempt the Set is built from undefined and is empty, so the count is
  // 0.
  const done = new Set(lesson && progress.attempts[lesson.id]?.completed)
  const cards = lesson?.cards ?? []
  const asked = {
    title: lesson?.title ?? '',
    completed: cards.filter(({ id }) => done.has(id)).length,
    total: cards.length,
  }

  // A lesson that is left loses its cards at once, and the sheet still has to slide away.
  const [shown, setShown] = useState(asked)
  const open = exitLessonId !== null
  // Set while rendering, so it has to settle: `asked` is a new object on each render, and
  // comparing by identity would loop. Once closed, `shown` keeps its last value.
  if (open && JSON.stringify(asked) !== JSON.stringify(shown)) setShown(asked)
  return (
    <CourseExitConfirmation open={open} {...shown} onContinue={cancelExit} onExit={confirmExit} />
  )
}

/** A first save that is merely running shows nothing. */
function SaveNotice({ routePath }: { routePath: string }) {
  const { saving, saveError, retrySave } = useCourses()
  const [retried, setRetried] = useState(false)
  // A retry stays marked through saving and a further failure, and ends when both are gone.
  if (retried && !saving && !saveError) setRetried(false)
  if (!saveError && !(retried && saving)) return null
  const retry = () => {
    setRetried(true)
    retrySave()
  }
  const hasButtonsBelow = routePath === '/' || routePath === '/lesson'
  return <CourseSaveNotice busy={saving} raised={hasButtonsBelow} onRetry={retry} />
}
