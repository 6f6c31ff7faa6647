import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { useAppActive } from '@/ui/useAppActive'
import { useReducedMotion } from '@/ui/useReducedMotion'
import type { LearningPathPatternProps } from '../LearningPathPatternProps'
import { PathScroller } from './PathScroller'
import { usePathCompletionSequence, type PathCompletionSequence } from './usePathCompletionSequence'
import type { PathUnit } from './usePathUnits'

type Path = LearningPathPatternProps & { active: boolean; positionReady: boolean }

export type PathMotion = ReturnType<typeof usePathMotion>

/** All that the path does by itself: finding the current node, celebrating, and moving on. */
export function usePathMotion(path: Path, units: readonly PathUnit[]) {
  const { positionReady, focusNodeId, nodeStates } = path
  const live = useAppActive() && path.active && !path.selecting
  const reducedMotion = useReducedMotion({ assumed: false })
  const stage = JSON.stringify([path.courseId, path.levelId])
  const completedIds = useMemo(
    () => [...nodeStates].filter(([, { status }]) => status === 'done').map(([id]) => id),
    [nodeStates],
  )
  const { sequence, located, arrived, cancel } = usePathCompletionSequence({
    scope: stage,
    ready: positionReady,
    active: live,
    focusId: focusNodeId,
    completedIds,
    reducedMotion,
  })

  const inputs = { stage, units, focusNodeId, sequence, live, reducedMotion, onArrived: arrived }
  const [scroller] = useState(() => new PathScroller(inputs))
  useLayoutEffect(() => scroller.follow(inputs))
  useEffect(() => {
    if (!live || !positionReady) return
    if (sequence) scroller.showSequence(sequence)
    else scroller.showCurrentNode()
  }, [scroller, live, positionReady, sequence, stage, focusNodeId])

  const isFound = useNodeInView(scroller, sequence?.phase === 'locate' ? sequence.completed : null)
  useEffect(() => {
    if (live && isFound) located()
  }, [live, isFound, located, sequence])

  useAnnouncement(live ? sequence : null, path)
  const [claimPreviewCompanion] = useState(createClaims)
  return { live, reducedMotion, sequence, cancel, scroller, claimPreviewCompanion }
}

/** Draws the caller again only when this one node comes or goes. */
export function useNodeInView(scroller: PathScroller, nodeId: string | null): boolean {
  return useSyncExternalStore(
    scroller.subscribe,
    () => nodeId !== null && scroller.getSnapshot().viewableNodeIds.has(nodeId),
  )
}

/** Tells once for each sequence that the next lesson is open. */
function useAnnouncement(sequence: PathCompletionSequence | null, path: Path): void {
  const { focusNodeId, nodeStates, onNextNodeActivated } = path
  const next =
    focusNodeId && sequence?.next === focusNodeId ? nodeStates.get(focusNodeId) : undefined
  const isOpen = next?.status === 'available' && !next.lessonPending
  const due = sequence?.phase === 'activate' && sequence.unlocksNext && isOpen ? sequence : null
  const announced = useRef(due)
  const announce = useEffectEvent(() => onNextNodeActivated?.())
  useEffect(() => {
    if (!due || due === announced.current) return
    announced.current = due
    announce()
  }, [due])
}

/** Returns true once for each unit. It outlives the rows, which come and go with the scrolling. */
function createClaims() {
  const claimed = new Set<string>()
  return (unitId: string): boolean => !claimed.has(unitId) && Boolean(claimed.add(unitId))
}
