import { makeRedirectUri } from 'expo-auth-session'
import { openAuthSessionAsync, openBrowserAsync } from 'expo-web-browser'
import type { InAppBrowser } from './contract'
import { authSessionResult } from './authSessionResult'
import { IN_THIS_TASK } from './inThisTask'

export const inAppBrowser: InAppBrowser = {
  redirectUrl: (path) => makeRedirectUri({ path }),
  openPage: async (url) => void (await openBrowserAsync(url, IN_THIS_TASK)),
  openAuthSession: async (url, redirectUrl) =>
    authSessionResult(await openAuthSessionAsync(url, redirectUrl, IN_THIS_TASK)),
  completeAuthSession: () => false,
}
