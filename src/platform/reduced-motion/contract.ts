/** Whether the learner asked the system for less movement. */
export type ReducedMotion = {
  /** May fail: then nobody knows. */
  read(): Promise<boolean>
  subscribe(listener: (reduced: boolean) => void): () => void
}
