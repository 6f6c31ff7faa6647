export type Links = {
  /** Opens a link in the store, the browser or whatever the system has for it. Fails when it has nothing. */
  open(url: string): Promise<void>
}
