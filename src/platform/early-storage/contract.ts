/**
 * Small texts that can be read without waiting, before any database is open. They only save time, so
 * a platform need not keep them. Another build of the application doesn't get them, and neither does
 * a start by a link: what the link opens reads the databases, and is drawn once they are open.
 */
export type EarlyStorage = {
  /** Whether this browser has never kept anything of the application. */
  firstVisit: boolean
  getItem(key: string): string | null
  setItem(key: string, text: string): void
  removeItem(key: string): void
}
