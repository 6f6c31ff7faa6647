export type AppState = {
  /** "active" while the learner sees the application; every other word means that they don't. */
  current(): string
  subscribe(listener: (state: string) => void): () => void
  /** The system is short of memory and may end the application. */
  subscribeMemoryWarning(listener: () => void): () => void
}
