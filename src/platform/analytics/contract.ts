export type AnalyticsEvent = {
  /** A UUID: an event that is sent twice counts once. */
  id: string
  name: string
  time: Date
  properties: Record<string, unknown>
}

/** Sends events to the analytics service. Its queue and its identity survive a restart. */
export type AnalyticsClient = {
  ready(): Promise<void>
  optIn(): Promise<void>
  optOut(): Promise<void>
  capture(event: AnalyticsEvent): void
  /** The account that it was told, or null while it is anonymous. */
  identifiedId(): string | null
  currentId(): string
  identify(accountId: string): void
  /** Forgets who it was. Stays opted in or out, and keeps the queue. */
  resetIdentity(): void
  /** Forgets everything that it has stored and not sent. */
  clear(): void
}

export type Analytics = {
  /** Loads the client's code; the result makes one. It begins opted out. */
  load(): Promise<(projectKey: string, endpoint: string) => AnalyticsClient>
}
