/*
 * Places the popover beside its node and closes it on request. The trigger and content
 * measurements from `usePopover` decide the side, the status decides the colours, and
 * `LessonPopoverCard` fills the inside. Each way out handled here, the back key, escape and a
 * moving touch on the overlay, goes through `close`, which only asks the owner to clear the
 * selection.
 */
import { Popover, usePopover } from 'heroui-native/popover'
import { useWindowDimensions, View } from 'react-native'
import type { PathNode } from '@/course/model/courseDirectory'
import { t, useTranslation } from '@/i18n/translator'
import { PortalWindow } from '@/ui/PortalWindow'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useBackKey } from '@/ui/useBackKey'
import { COURSE_PATH_LAYOUT as LAYOUT } from '../coursePathLayout'
import type { PathNodeActions, PathOpeningError } from '../LearningPathPatternProps'
import type { PathNodeState } from '../model/pathNodeStates'
import { LessonPopoverCard, popoverTint } from './LessonPopoverCard'
import { POPOVER_OFFSET, popoverSide } from './popoverSide'

/**
 * `ready` decides whether a lesson can be started, while `loading` only marks the start button as
 * busy. Setting `loading` alone therefore doesn't block a press.
 */
export type LessonPopoverStatus = {
  ready: boolean
  loading: boolean
  openingError?: PathOpeningError
}

export type LessonPopoverProps = LessonPopoverStatus & {
  node: PathNode
  sectionId: string
  state: PathNodeState
  /**
   * The preferred side. `popoverSide` has the last word once there are measurements.
   */
  popupPlacement: 'top' | 'bottom'
  actions: PathNodeActions
}

/** The frame beside the node. The path stays in sight, and a touch on it closes the popover. */
export function LessonPopoverContent({ popupPlacement, ...card }: LessonPopoverProps) {
  useTranslation()
  const window = useWindowDimensions()
  const { triggerPosition: node, contentLayout: popover } = usePopover()
  // Either measurement can be absent, as before the first layout. The preferred side stands in
  // until both are there, and the choice is then made again with the window size.
  const placement =
    node && popover ? popoverSide(popupPlacement, { node, popover, window }) : popupPlacement
  const tint = popoverTint(card.state.status)
  // The arrow is drawn with the same two colours as the frame, so both have to come from one tint
  // or the arrow would look detached.
  const [fill, border] = [useThemeColor(tint.fill), useThemeColor(tint.border)]
  // Null means no node is selected. `LessonNode` then stops rendering this content, once the owner
  // has taken the change over.
  const close = () => card.actions.onNode(null)
  // It can be on at all times because this component is only mounted while its node is selected.
  useBackKey(true, close)
  return (
    <PortalWindow label={card.node.title} onEscape={close}>
      <Popover.Overlay
        className="bg-transparent"
        role="button"
        aria-label={t('关闭')}
        tabIndex={-1}
        onTouchMove={close}
      />
      <Popover.Content
        testID="path-lesson-popover"
        presentation="popover"
        placement={placement}
        offset={POPOVER_OFFSET}
        width={Math.min(LAYOUT.popupWidth, window.width - 2 * LAYOUT.side)}
        background={null}
        // The window around it is the dialog.
        role={undefined}
        aria-modal={undefined}
        className="border p-0"
        style={{ backgroundColor: fill, borderColor: border, borderRadius: LAYOUT.popupRadius }}
      >
        <Popover.Arrow width={LAYOUT.popupArrowWidth} fill={fill} stroke={border} />
        <View
          style={{
            paddingHorizontal: LAYOUT.popupHorizontal,
            paddingVertical: LAYOUT.popupVertical,
          }}
        >
          <LessonPopoverCard {...card} viewportHeight={window.height} />
        </View>
      </Popover.Content>
    </PortalWindow>
  )
}
