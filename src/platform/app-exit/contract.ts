/** Closes the application, where the system lets it. */
export type ExitApp = () => void
