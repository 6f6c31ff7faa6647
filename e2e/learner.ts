import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import {
  chromium,
  type Browser,
  type BrowserContext,
  type Locator,
  type Page,
} from 'playwright-core'
import { localSettings, root } from '../scripts/build.ts'
import { findChromium } from '../scripts/chromium.ts'
import { services } from './services.ts'

export const url = () => services.url

export const PHONES = {
  large: { width: 412, height: 915 },
  small: { width: 360, height: 640 },
} as const

type PhoneKind = { size?: keyof typeof PHONES; locale?: string }

export const openBrowser = (): Promise<Browser> => chromium.launch(launchOptions())

/**
 * A phone that keeps its profile in a folder. Those of `newPhone` keep theirs in memory, where the
 * browser stores no compiled code: no start of theirs is as warm as a learner's.
 */
export const openStoredPhone = (folder: string): Promise<BrowserContext> =>
  chromium.launchPersistentContext(folder, { ...launchOptions(), ...phoneOptions() })

export const phoneOptions = ({ size = 'large', locale = 'en-US' }: PhoneKind = {}) => ({
  viewport: PHONES[size],
  locale,
  ignoreHTTPSErrors: true,
  hasTouch: true,
})

export function launchOptions(port = services.port) {
  return {
    executablePath: findChromium(),
    args: [
      `--ignore-certificate-errors-spki-list=${services.certificate.spki}`,
      `--host-resolver-rules=MAP ${new URL(url()).host} 127.0.0.1:${port}`,
      '--disable-quic',
      '--disable-background-networking',
    ],
  }
}

/** A phone of its own: nothing that one learner stores is seen by another. */
export async function newPhone(
  browser: Browser,
  options: PhoneKind & { path?: string; onboarding?: Onboarding } = {},
) {
  const context = await browser.newContext(phoneOptions(options))
  return { context, page: await openApp(context, options.path, options.onboarding) }
}

/** What the phone remembers of onboarding, where that differs from a new record. Null on a new phone. */
type Onboarding = object | null

export async function openApp(
  context: BrowserContext,
  path = '/',
  onboarding: Onboarding = { completed: true },
): Promise<Page> {
  if (onboarding) await leaveOnboardingRecord(context, onboarding)
  context.setDefaultTimeout(60_000) // for each step: a busy machine may be slow
  const page = await context.newPage()
  await page.goto(url() + path)
  return page
}

/**
 * Stores the record where earlier versions kept it. The application takes it over if it has none of
 * its own.
 */
function leaveOnboardingRecord(context: BrowserContext, record: object) {
  const { host, port } = new URL(url())
  const { CLERK_PUBLISHABLE_KEY } = localSettings(Number(port))
  return context.addInitScript(
    ([host, key, record]) => {
      if (location.host !== host || window !== top) return
      const whole = { version: 1, supportLanguage: navigator.language, ...record }
      localStorage.setItem(key, JSON.stringify(whole))
    },
    [host, `app-state:production:${host}:${CLERK_PUBLISHABLE_KEY}:onboarding`, record] as const,
  )
}

/** Goes to a page of the running application, as a press on a link would. */
export const visit = (page: Page, path: string) =>
  page.evaluate((to) => {
    history.pushState({}, '', to)
    dispatchEvent(new PopStateEvent('popstate', { state: {} }))
  }, path)

export async function picture(page: Page, name: string): Promise<void> {
  const folder = join(root, 'e2e', 'screenshots')
  await mkdir(folder, { recursive: true })
  await page.screenshot({ path: join(folder, `${name}.png`) })
}

export const press = (page: Page, name: string | RegExp): Promise<void> =>
  clickAtRest(page.getByRole('button', { name, exact: true }))

/** For whatever has just come, and may still slide in. */
export async function clickAtRest(target: Locator): Promise<void> {
  await target.hover()
  await target.evaluate(standStill)
  await target.click()
}

/**
 * Sees a text that stays for a second or so. The page itself looks out for it, with each frame and from
 * before it can come: an answer from outside may be too late.
 */
export async function glimpse(page: Page, text: string, cause: () => Promise<unknown>) {
  const isShown = (wanted: string) => document.body.innerText.includes(wanted)
  await Promise.all([page.waitForFunction(isShown, text), cause()])
}

/**
 * Runs in the page. Playwright is content with two like frames, which a sheet that is moved by script
 * can have on its way in. The button then slides away between the press and the release.
 */
export async function standStill(element: Element): Promise<void> {
  const STILL_FRAMES = 5
  for (let still = 0, place = ''; still < STILL_FRAMES;) {
    await new Promise(requestAnimationFrame)
    const { left, top } = element.getBoundingClientRect()
    const now = `${Math.round(left)} ${Math.round(top)}`
    still = now === place ? still + 1 : 0
    place = now
  }
}

export const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
