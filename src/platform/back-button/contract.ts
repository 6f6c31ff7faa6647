/** The system's own way back, where it has one beside the page's history. */
export type BackButton = {
  /** Takes every press for the listener, so that the screen below stays. Returns its stop. */
  consume(onPress: () => void): () => void
}
