/** The system's way back: a phone's button or gesture, and a browser's button. */
export type BackButton = {
  /** Takes every press for the listener, so that the screen below stays. Returns its stop. */
  consume(onPress: () => void): () => void
}
