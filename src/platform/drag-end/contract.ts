export type DragEnd = {
  /**
   * The dragged view follows the mouse, so the browser sends a click to it at the end. This drops
   * it.
   */
  swallowClick(): void
}
