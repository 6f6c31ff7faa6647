import { memo, useSyncExternalStore } from 'react'
import { useWindowDimensions } from 'react-native'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { PathNodeActions } from '../LearningPathPatternProps'
import type { PathNodeState } from '../model/pathNodeStates'
import { LessonNode, type LessonNodeProps } from '../node/LessonNode'
import { PathChapterArt } from '../track/PathChapterArt'
import { PathTrackRow } from '../track/PathTrackRow'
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
  const node = unit.nodes[index]!
  const track = unit.track.rows[index]!
  const side = labelSide(unit, { nodeX: track.nodeX, width })
  const margin = (useWindowDimensions().width - width) / 2
  const inView = useNodeInView(scroller, lesson.current || lesson.completing ? node.id : null)
  const companionActive = useSyncExternalStore(scroller.subscribe, () => {
    const { scrolling, viewableNodeIds } = scroller.getSnapshot()
    return companionAllowed && !scrolling && viewableNodeIds.has(node.id)
  })
  return (
    <PathTrackRow
      index={index}
      count={unit.nodes.length}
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
        state={
          state ?? {
            status: 'available',
            action: 'start',
            progress: 0,
            subtitle: node.subtitle ?? '',
          }
        }
        labelSide={side}
        labelRoom={margin + (side === 'left' ? track.nodeX : width - track.nodeX)}
        active={lesson.canPress && inView}
        isNodeVisible={(id) => scroller.getSnapshot().viewableNodeIds.has(id)}
      />
    </PathTrackRow>
  )
})

/** Away from the unit's picture, or else where there is more room. */
function labelSide({ art }: PathUnit, { nodeX, width }: { nodeX: number; width: number }) {
  if (art) return art.side === 'right' ? 'left' : 'right'
  return nodeX <= width / 2 + COURSE_PATH_LAYOUT.node.width / 4 ? 'right' : 'left'
}
