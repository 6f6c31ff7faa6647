import { makeRedirectUri } from 'expo-auth-session'
import { openAuthSessionAsync, openBrowserAsync } from 'expo-web-browser'
import type { InAppBrowser } from './contract'
import { authSessionResult } from './authSessionResult'
import { IN_THIS_TASK } from './inThisTask'

let awaitedUrl: string | undefined

export const inAppBrowser: InAppBrowser = {
  redirectUrl: (path) => makeRedirectUri({ path }),
  openPage: async (url) => void (await openBrowserAsync(url, IN_THIS_TASK)),
  async openAuthSession(url, redirectUrl) {
    awaitedUrl = redirectUrl
    try {
      return authSessionResult(await openAuthSessionAsync(url, redirectUrl, IN_THIS_TASK))
    } finally {
      awaitedUrl = undefined
    }
  },
  completeAuthSession: () => false,
  isAwaited: (link) => awaitedUrl !== undefined && link.startsWith(awaitedUrl),
}
