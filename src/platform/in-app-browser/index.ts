import { makeRedirectUri } from 'expo-auth-session'
import { openAuthSessionAsync, openBrowserAsync } from 'expo-web-browser'
import type { InAppBrowser } from './contract'
import { authSessionResult } from './authSessionResult'

export const inAppBrowser: InAppBrowser = {
  redirectUrl: (path) => makeRedirectUri({ path }),
  openPage: async (url) => void (await openBrowserAsync(url)),
  openAuthSession: async (url, redirectUrl) =>
    authSessionResult(await openAuthSessionAsync(url, redirectUrl)),
  completeAuthSession: () => false,
}
