import type { ScrollViewProps } from 'react-native'

/** Scrolling that the learner does. What a list does by itself begins no drag. */
export type ScrollGestureListeners = {
  onDragBegin?(): void
  /** `flings` is false when the content stays where the finger left it. */
  onDragEnd?(end: { flings: boolean }): void
  onFlingBegin?(): void
  onFlingEnd?(): void
}

/** A scroll view or a list. */
export type Scroller = { getScrollableNode(): unknown }

/**
 * A scroller needs both: one target reports gestures through the props, the other through `watch`.
 */
export type ScrollGestures = {
  scrollerProps(
    listeners: ScrollGestureListeners,
  ): Pick<
    ScrollViewProps,
    'onScrollBeginDrag' | 'onScrollEndDrag' | 'onMomentumScrollBegin' | 'onMomentumScrollEnd'
  >
  /** Returns its stop. */
  watch(scroller: Scroller, listeners: ScrollGestureListeners): () => void
}
