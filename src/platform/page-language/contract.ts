export type PageLanguage = {
  /** Tells the browser what language its page is in: for screen readers, and for the right Han glyphs. */
  show(tag: string): void
}
