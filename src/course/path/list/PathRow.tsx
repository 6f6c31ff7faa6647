/*
 * Joins one lesson to its stripe of the track. Whether the companion may play is read from the
 * scroller's store, and whether the lesson is active comes from useNodeInView and canPress
 * together. Props that the row doesn't take out for itself pass on to LessonNode, and
 * isNodeVisible looks into the store only when it is called.
 */
import { memo, useSyncExternalStore } from 'react'
import { useWindowDimensions } from 'react-native'
import type { PathNodeActions } from '../LearningPathPatternProps'
import { unknownNodeState, type PathNodeState } from '../model/pathNodeStates'
import { LessonNode, type LessonNodeProps } from '../node/LessonNode'
import { PathChapterArt } from '../track/PathChapterArt'
import { PathTrackRow } from '../track/PathTrackRow'
import { labelPlace } from './labelPlace'
import type { PathRowRole } from './pathRowRole'
import type { PathScroller } from './PathScroller'
import { useNodeInView } from './usePathMotion'
import type { PathUnit } from './usePathUnits'

type PathRowProps = PathRowRole &
  Pick<LessonNodeProps, 'popover' | 'popupPlacement' | 'reducedMotion'> & {
    unit: PathUnit
    index: number
    state: PathNodeState | undefined
    /** Every node of the unit is done. */
    complete: boolean
    width: number
    actions: PathNodeActions
    scroller: PathScroller
    claimPreviewCompanion: (unitId: string) => boolean
  }

/** One lesson with its stripe of the track. Only a row that moves asks whether it is in view. */
export const PathRow = memo(function PathRow(props: PathRowProps) {
  const {
    unit,
    index,
    state,
    complete,
    width,
    scroller,
    companionAllowed,
    claimPreviewCompanion,
    ...lesson
  } = props
  // Nodes and track rows are parallel lists: the same index must exist in both, which the
  // assertions don't check at run time.
  const node = unit.nodes[index]!
  const track = unit.track.rows[index]!
  // In a window 400 wide, a track of 360 leaves 20 on each side, which labelPlace can add to the
  // title's room.
  const margin = (useWindowDimensions().width - width) / 2
  const inView = useNodeInView(scroller, lesson.current || lesson.completing ? node.id : null)
  // The snapshot is a plain boolean, so a store update redraws the row through it only when the
  // answer flips. Scrolling by hand turns it false, and so does leaving the view.
  const companionActive = useSyncExternalStore(scroller.subscribe, () => {
    const { scrolling, viewableNodeIds } = scroller.getSnapshot()
    return companionAllowed && !scrolling && viewableNodeIds.has(node.id)
  })
  return (
    <PathTrackRow
      hasCompanion={index === unit.companionRow}
      mirrored={unit.unitIndex % 2 === 1}
      width={width}
      track={track}
      sectionId={unit.id}
      complete={complete}
      companionActive={companionActive}
      claimPreviewCompanion={claimPreviewCompanion}
      chapterArt={
        unit.art?.rowIndex === index && <PathChapterArt art={unit.art} sectionId={unit.id} />
      }
    >
      <LessonNode
        {...lesson}
        node={node}
        sectionId={unit.id}
        state={state ?? unknownNodeState(node)}
        {...labelPlace({ unit, index, width, margin })}
        active={lesson.canPress && inView}
        isNodeVisible={(id) => scroller.getSnapshot().viewableNodeIds.has(id)}
      />
    </PathTrackRow>
  )
})
