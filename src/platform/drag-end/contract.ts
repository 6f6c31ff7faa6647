export type DragEnd = {
  /** What is dragged moves with a mouse, whose button then goes up where it went down: no press. */
  swallowClick(): void
}
