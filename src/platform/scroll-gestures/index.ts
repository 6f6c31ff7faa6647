import type { ScrollGestures } from './contract'

export const scrollGestures: ScrollGestures = {
  scrollerProps: (listeners) => ({
    onScrollBeginDrag: () => listeners.onDragBegin?.(),
    onScrollEndDrag: ({ nativeEvent: { velocity } }) =>
      listeners.onDragEnd?.({ flings: Boolean(velocity?.x || velocity?.y) }),
    onMomentumScrollBegin: () => listeners.onFlingBegin?.(),
    onMomentumScrollEnd: () => listeners.onFlingEnd?.(),
  }),
  watch: () => () => {},
}
