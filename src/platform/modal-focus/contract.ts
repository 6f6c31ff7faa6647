export type ModalFocus = {
  /**
   * Leads keyboard and screen reader into a window that lies over the others, and keeps them there.
   * Returns what leads them back to where they came from.
   *
   * Without `onEscape` the window's host moves the focus by itself, and only what lies below is kept
   * away from them.
   */
  enter(view: unknown, onEscape?: () => void): () => void
}
