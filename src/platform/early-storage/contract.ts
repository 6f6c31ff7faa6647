/**
 * Small texts that can be read without waiting, before any database is open. They only save time, so
 * a platform need not keep them, and another build of the application doesn't get them.
 */
export type EarlyStorage = {
  getItem(key: string): string | null
  setItem(key: string, text: string): void
  removeItem(key: string): void
}
