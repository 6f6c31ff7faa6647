import type { ComponentType, ReactElement } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import type { Axis } from './Track'

export type FeedPagerProps = {
  /** Vertical without it. */
  axis?: 'horizontal'
  pageIds: readonly string[]
  /** The ids of the children, in their order. One that isn't a page is a footer behind the last page. */
  renderedPageIds: readonly string[]
  /** "" for none. The pager reports a move, and goes back unless it is answered with a new one. */
  selectedId: string
  /** Pages without media: a pager that waits for first frames needn't wait for these. */
  emptyPageIds: readonly string[]
  enabled: boolean
  forwardSwipeEnabled?: boolean
  /** Whether it slides to a page that the owner selects, or jumps there. */
  animateSelection: boolean
  /**
   * The state that the footer shows. It is in view when the learner swipes past the last page, and when
   * the page that they were on gives way to it.
   */
  boundaryStatus: 'idle' | 'loading' | 'error' | 'empty'
  /** Only for the learner's own moves. It may come while the pager still slides. */
  onPageSelected: (page: { id: string }) => void
  /** Called with the current page when the learner swipes forward while that is disabled. */
  onForwardSwipeAttempt?: (page: { id: string }) => void
  onMotion: (motion: { moving: boolean }) => void
  /** The learner has come to the last page, or has pulled beyond it. */
  onEndReached: () => void
  /** Each fills the pager, and keeps its view for as long as its id is rendered. */
  children: readonly ReactElement[]
  style?: StyleProp<ViewStyle>
  testID?: string
}

export type FeedPager = ComponentType<FeedPagerProps>

/**
 * For a control that is dragged itself, when a finger comes down on it: no pager follows that finger.
 * For one that scrolls, only those of its axis leave the finger to it.
 */
export type KeepTouch = (axis?: Axis) => void
