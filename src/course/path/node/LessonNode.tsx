/*
 * Ties a node's row to its popover, with `popover` as the only sign of being open: its presence
 * selects the row, opens the popover and mounts the content. No open state is kept here. A press
 * or a close only calls `actions.onNode`, and the view changes once the owner passes new props.
 */
import { Popover } from 'heroui-native/popover'
import {
  LessonPopoverContent,
  type LessonPopoverProps,
  type LessonPopoverStatus,
} from './LessonPopoverContent'
import { LessonRow, type LessonRowProps } from './LessonRow'

export type LessonNodeProps = Omit<LessonRowProps, 'selected'> &
  Pick<LessonPopoverProps, 'sectionId' | 'popupPlacement' | 'actions'> & {
    /** Given while the node is selected. */
    popover?: LessonPopoverStatus
  }

/** A node with its popover. It only asks for that to open and close: the path decides. */
export function LessonNode({
  popover,
  sectionId,
  popupPlacement,
  actions,
  ...row
}: LessonNodeProps) {
  const { node, state } = row
  // A close that is reported while this node isn't selected is dropped. `onNode(null)` names no
  // node, so passing it on could clear the selection of another one.
  const selected = popover !== undefined
  return (
    <Popover
      isOpen={selected}
      onOpenChange={(opens) => (opens || selected) && actions.onNode(opens ? node.id : null)}
      animation={row.reducedMotion ? 'disable-all' : undefined}
    >
      <LessonRow {...row} selected={selected} />
      {popover && (
        <Popover.Portal unstable_accessibilityContainerViewIsModal>
          <LessonPopoverContent
            {...popover}
            node={node}
            state={state}
            sectionId={sectionId}
            popupPlacement={popupPlacement}
            actions={actions}
          />
        </Popover.Portal>
      )}
    </Popover>
  )
}
