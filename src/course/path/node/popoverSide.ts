type Side = 'top' | 'bottom'
type Measures = {
  node: { pageY: number; height: number }
  popover: { height: number }
  window: { height: number }
}

/** Between node and popover: room for the pointer. */
export const POPOVER_OFFSET = 14
const SCREEN_EDGE = 12

/** Where room runs out, heroui-native 1.1.2 would push the popover over its own node. */
export function popoverSide(preferred: Side, { node, popover, window }: Measures): Side {
  const room = { top: node.pageY, bottom: window.height - node.pageY - node.height }
  if (room[preferred] >= popover.height + POPOVER_OFFSET + SCREEN_EDGE) return preferred
  return room.top > room.bottom ? 'top' : 'bottom'
}
