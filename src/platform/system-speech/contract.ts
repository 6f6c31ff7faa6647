export type Utterance = {
  text: string
  language: string
  /** It was said to its end, or stopped. */
  onDone(): void
  onError(): void
}

/** The voice of the device. */
export type SystemSpeech = {
  speak(utterance: Utterance): Promise<void>
  stop(): Promise<void>
}
