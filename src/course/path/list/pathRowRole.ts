import type { PathNodeStatus } from '../model/pathNodeStates'
import type { PathCompletionSequence } from './usePathCompletionSequence'
import type { PathUnit } from './usePathUnits'

/** A flag is set only on the rows that it changes, so that the others aren't drawn again. */
export type PathRowRole = {
  /** The node to do next. */
  current: boolean
  /** It is turning into the current one. */
  activating: boolean
  /** It is being celebrated. */
  completing: boolean
  /** A press is felt, and the node may move. */
  canPress: boolean
  showCue: boolean
  /** Nothing but scrolling keeps its companion from playing. */
  companionAllowed: boolean
}

type Row = { unit: PathUnit; index: number; status?: PathNodeStatus }

type Scene = {
  live: boolean
  focusNodeId: string | null
  selectedNodeId: string | null
  sequence: PathCompletionSequence | null
}

/** A popover this many rows away may lie over the start cue. */
const POPOVER_REACH = 2

export function pathRowRole({ unit, index, status }: Row, scene: Scene): PathRowRole {
  const { live, focusNodeId, selectedNodeId, sequence } = scene
  const { id } = unit.nodes[index]!
  const phase = sequence?.phase
  const isCompleted = id === sequence?.completed
  const current = id === focusNodeId && status !== 'done' && (!phase || phase === 'activate')
  const near = unit.nodes.slice(Math.max(0, index - POPOVER_REACH), index + POPOVER_REACH + 1)
  return {
    current,
    activating: current && phase === 'activate',
    completing: isCompleted && (phase === 'locate' || phase === 'complete'),
    canPress: live && (!isCompleted || phase === 'complete'),
    showCue: current && !sequence && !near.some((node) => node.id === selectedNodeId),
    companionAllowed: index === unit.companionRow && live && selectedNodeId === null,
  }
}
