export type ScreenReader = {
  /**
   * Has a text spoken that has just come into view. Only where a screen reader doesn't speak live regions
   * (`aria-live`) by itself: nothing is said twice.
   */
  announce(text: string): void
}
