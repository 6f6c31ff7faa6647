// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import type { AuthSessionOpenOptions } from 'expo-web-browser'
import { expect, it, vi } from 'vitest'
import { clerkKit } from '../sign-in-kit/clerkKit'
import { inAppBrowser } from './index.ts'

/** Android's side: nothing closes a task of the browser, and a later page finds the first one there. */
const android = vi.hoisted(() => {
  const shown: string[] = []
  let browserTask: string | undefined
  const open = async (url: string, { createTask = true }: AuthSessionOpenOptions = {}) => {
    shown.push(createTask ? (browserTask ??= url) : url)
    return { type: 'dismiss' }
  }
  return { shown, open }
})
vi.mock('expo-auth-session', () => ({}))
vi.mock('expo-web-browser', () => ({
  openBrowserAsync: android.open,
  openAuthSessionAsync: (url: string, _redirectUrl: string, options?: AuthSessionOpenOptions) =>
    android.open(url, options),
}))
vi.mock('@clerk/expo/resource-cache', () => ({}))
vi.mock('@clerk/expo/token-cache', () => ({}))
vi.mock('@clerk/expo', () => ({
  useClerk: () => ({}),
  useSession: () => ({}),
  useSignIn: () => ({}),
  useSignUp: () => ({}),
  useUser: () => ({}),
  useSSO: () => ({
    startSSOFlow: async (flow: { authSessionOptions?: AuthSessionOpenOptions }) => ({
      authSessionResult: await android.open('sign-in', flow.authSessionOptions),
    }),
  }),
}))

it('shows the page that was asked for, whichever was open before', async () => {
  const { result } = renderHook(clerkKit.useSignInKit)
  await result.current.signInOnPage('oauth_google', 'app://sso-callback')
  await inAppBrowser.openPage('help')
  await inAppBrowser.openAuthSession('connect-apple', 'app://sso-callback')
  await inAppBrowser.openPage('terms')
  expect(android.shown).toEqual(['sign-in', 'help', 'connect-apple', 'terms'])
})
