import { useEffect, useState } from 'react'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'

/** The list finds the finished node, celebrates it, moves on to the next one and lights that up. */
export type PathCompletionSequence = {
  completed: string
  next: string | null
  /** It was the finished node that held the next one back. */
  unlocksNext: boolean
  phase: 'locate' | 'complete' | 'move' | 'activate'
}

type SeenPath = {
  /** Names the shown level. */
  scope: string
  focusId: string | null
  /** The done nodes, in the order of the path. */
  completedIds: readonly string[]
}

type Options = SeenPath & { ready: boolean; active: boolean; reducedMotion: boolean }
type Sequence = PathCompletionSequence | null

/** Notices a node that has just become done. What was done at first sight is never celebrated. */
export function usePathCompletionSequence({ ready, active, reducedMotion, ...path }: Options) {
  const [sequence, setSequence] = useState<Sequence>(null)
  const [seen, setSeen] = useState<SeenPath | null>(null)
  // While rendering: the node must not be drawn as done before its celebration has begun.
  if (ready && !(seen && isSamePath(seen, path))) {
    setSeen(path)
    setSequence(seen?.scope === path.scope ? sequenceAfter(sequence, { seen, path }) : null)
  }

  useEffect(() => {
    if (!active || !sequence || sequence.phase === 'locate' || sequence.phase === 'move') return
    const movesOn = sequence.phase === 'complete' && sequence.next !== null
    const timer = setTimeout(
      () =>
        setSequence((now) => (now !== sequence ? now : movesOn ? { ...now, phase: 'move' } : null)),
      reducedMotion ? 0 : COURSE_PATH_LAYOUT.completion.stateMs,
    )
    return () => clearTimeout(timer)
  }, [active, sequence, reducedMotion])

  const [signals] = useState(() => {
    const step = (from: PathCompletionSequence['phase'], phase: typeof from) => () =>
      setSequence((now) => (now?.phase === from ? { ...now, phase } : now))
    return {
      located: step('locate', 'complete'),
      arrived: step('move', 'activate'),
      cancel: () => setSequence(null),
    }
  })
  return { sequence, ...signals }
}

function isSamePath(a: SeenPath, b: SeenPath): boolean {
  return (
    a.scope === b.scope &&
    a.focusId === b.focusId &&
    a.completedIds.length === b.completedIds.length &&
    a.completedIds.every((id, index) => id === b.completedIds[index])
  )
}

function sequenceAfter(
  running: Sequence,
  { seen, path }: Record<'seen' | 'path', SeenPath>,
): Sequence {
  const doneBefore = new Set(seen.completedIds)
  const newlyDone = path.completedIds.filter((id) => !doneBefore.has(id))
  const completed = newlyDone.find((id) => id === seen.focusId) ?? newlyDone[0]
  if (completed === undefined) {
    // A new release may have taken the node away, and the list would look for it for ever.
    return running && path.completedIds.includes(running.completed) ? running : null
  }
  const next = path.focusId === completed ? null : path.focusId
  const unlocksNext = seen.focusId === completed && next !== null
  return { completed, next, unlocksNext, phase: 'locate' }
}
