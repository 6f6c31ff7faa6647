export type AuthSessionResult = { type: 'success'; url: string } | { type: 'cancel' | 'dismiss' }

export type InAppBrowser = {
  /** The address of one of the application's own paths, for pages elsewhere to lead back to. */
  redirectUrl(path: string): string
  openPage(url: string): Promise<void>
  /** Opens a page and waits until it leads to the redirect address, or the learner closes it. */
  openAuthSession(url: string, redirectUrl: string): Promise<AuthSessionResult>
  /**
   * For the page at the redirect address: hands its address to the window that waits for it. False
   * when none does; on phones the system itself ends the session.
   */
  completeAuthSession(): boolean
  /** Whether this link ends a session that waits for it. Phones also offer it to the router. */
  isAwaited(link: string): boolean
}
