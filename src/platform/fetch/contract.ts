/** The standard `fetch` with a body that streams. An aborted request fails with the signal's reason. */
export type Fetch = typeof globalThis.fetch
