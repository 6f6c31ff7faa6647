/** What a window does by itself whose host neither moves the focus nor listens for the Escape key. */
export type WindowKeys = {
  onEscape: () => void
  /** Its first control gets the focus, and not the window as a whole. */
  focusFirst?: boolean
}

export type Focus = {
  /**
   * Notes what the learner has just opened something with: a screen, a window, a search. Returns what
   * leads the keyboard back there, to be called when that has closed.
   */
  noteOpening(): () => void
  /**
   * Leads keyboard and screen reader into a window that lies over the others, and keeps them there.
   * Returns what leads them back to where they came from.
   *
   * Without `keys` the window's host moves the focus by itself, and only what lies below is kept
   * away from them.
   */
  enterWindow(view: unknown, keys?: WindowKeys): () => void
  /** Leads the keyboard on into what has taken the place of the control that it was on. */
  goOnIn(view: unknown): void
}
