import { expect, it, vi } from 'vitest'
import { inAppBrowser } from '@/platform/in-app-browser/index.ts'
import { redirectSystemPath } from './redirectSystemPath'

const WAY_BACK = 'pelto://sso-callback'

/** Android hands each link to all who listen, the router first, since it has listened for longest. */
const listeners = vi.hoisted(() => new Set<(link: string) => void>())
vi.mock('@/platform/in-app-browser', () => import('@/platform/in-app-browser/index.ts'))
vi.mock('expo-auth-session', () => ({}))
vi.mock('expo-web-browser', () => ({
  openAuthSessionAsync: () =>
    new Promise((resolve) => listeners.add((url) => resolve({ type: 'success', url }))),
}))

it('leaves the account page open when Google or Apple leads back to it', async () => {
  const opened: (string | null)[] = []
  listeners.add((path) => opened.push(redirectSystemPath({ path, initial: false })))
  const send = (link: string) => listeners.forEach((listener) => listener(link))

  const session = inAppBrowser.openAuthSession('https://accounts.test', WAY_BACK)
  send(`${WAY_BACK}?status=done`)
  expect(await session).toEqual({ type: 'success', url: `${WAY_BACK}?status=done` })
  send(WAY_BACK)
  expect(opened).toEqual([null, WAY_BACK])
})

it.each([
  ['pelto-mvp://', null],
  ['pelto-mvp:///?from=mail#top', null],
  ['pelto-mvp://?from=mail&clip=clp_1#top', '/clips/clp_1'],
  ['pelto-mvp://clips/clp_1', 'pelto-mvp://clips/clp_1'],
])('opens no second start page over the others for %s', (path, page) => {
  expect(redirectSystemPath({ path, initial: false })).toBe(page)
  expect(redirectSystemPath({ path, initial: true })).toBe(path)
})
