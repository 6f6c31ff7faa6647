import { inAppBrowser } from '@/platform/in-app-browser'

/** Which page a link from outside opens, if any: the account page waits for its own way back. */
export const redirectSystemPath = ({ path }: { path: string; initial: boolean }): string | null =>
  inAppBrowser.isAwaited(path) ? null : path
