import { inAppBrowser } from '@/platform/in-app-browser'

type SystemLink = { path: string; initial: boolean }

/**
 * Which page a link from outside opens, if any. The account page waits for its own way back. The start
 * page is there already while the application runs: the router would put a second one over the others.
 */
export function redirectSystemPath({ path, initial }: SystemLink): string | null {
  if (inAppBrowser.isAwaited(path)) return null
  const start = /^[^:/]+:\/*(?:\?([^#]*))?(?:#.*)?$/.exec(path)
  if (!start || initial) return path
  const clip = new URLSearchParams(start[1]).get('clip')
  return clip && `/clips/${encodeURIComponent(clip)}`
}
