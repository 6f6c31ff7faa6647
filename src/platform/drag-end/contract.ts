export type DragEnd = {
  /** The drag has begun: a press that has begun on a control inside is off. */
  releasePress(inside: EventTarget | null): void
  /**
   * The dragged view follows the mouse, so the browser sends a click to it at the end. This drops
   * it.
   */
  swallowClick(): void
}
