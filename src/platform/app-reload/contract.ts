/** Starts the whole application again. On success nothing of the running one goes on. */
export type ReloadApp = () => Promise<void>
