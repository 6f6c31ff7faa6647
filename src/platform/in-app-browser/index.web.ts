import { maybeCompleteAuthSession, openAuthSessionAsync } from 'expo-web-browser'
import { authSessionResult } from './authSessionResult'
import type { InAppBrowser } from './contract'

export const inAppBrowser: InAppBrowser = {
  redirectUrl: (path) => new URL(path, `${location.origin}/`).href,
  openPage: async (url) => void window.open(url, '_blank', 'noopener'),
  openAuthSession: async (url, redirectUrl) =>
    authSessionResult(await openAuthSessionAsync(url, redirectUrl)),
  completeAuthSession: () => maybeCompleteAuthSession().type === 'success',
  isAwaited: () => false,
}
