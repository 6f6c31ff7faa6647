/** Whether the learner asked the system for less movement. */
export type ReducedMotion = {
  /** May reject when the system can't tell. */
  read(): Promise<boolean>
  subscribe(listener: (reduced: boolean) => void): () => void
}
