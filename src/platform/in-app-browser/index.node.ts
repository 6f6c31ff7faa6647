import type { AuthSessionResult, InAppBrowser } from './contract'

type Visitor = (url: string, redirectUrl: string) => AuthSessionResult | Promise<AuthSessionResult>

let visit: Visitor = () => ({ type: 'cancel' })

/** Every page that was opened, in order. */
export const openedPages: string[] = []

export const inAppBrowser: InAppBrowser = {
  redirectUrl: (path) => `pelto-test://${path}`,
  openPage: async (url) => void openedPages.push(url),
  async openAuthSession(url, redirectUrl) {
    openedPages.push(url)
    return visit(url, redirectUrl)
  },
  completeAuthSession: () => false,
  isAwaited: () => false,
}

/** What the learner does on the pages that ask for consent. At first they turn back. */
export function simulateVisitor(visitor: Visitor): void {
  visit = visitor
}
