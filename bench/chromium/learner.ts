import type { Browser, BrowserContext, Page } from 'playwright-core'
import { newPhone, openApp, openBrowser, tab } from '../../e2e/learner.ts'
import { services } from '../../e2e/services.ts'
import { signInAs } from '../../e2e/signIn.ts'
import type { BenchRow } from '../compare.ts'

export const SHOWN = ':not([inert] *)'
export const SHOWN_VIDEO = `[data-testid="clip-stage"]${SHOWN} video`
/** So many that swiping doesn't end at the day's goal. */
const DAILY_WORDS = 150

export async function inBrowser(measure: (browser: Browser) => Promise<BenchRow[]>) {
  const browser = await openBrowser()
  try {
    return await measure(browser)
  } finally {
    await browser.close()
    await services.close()
  }
}

/** A phone on which somebody who has studied so many words is signed in, with a clip playing. */
export async function signedInPhone(browser: Browser, words = 0): Promise<Page> {
  return signInOn((await newPhone(browser)).page, words)
}

/** The same on the phone of this page, which it closes. */
export async function signInOn(page: Page, words = 0): Promise<Page> {
  const { accountId, spaceId, emailAddress } = await services.control.createAccount({
    wordbooks: ['N5', 'N4'],
    history: words > 0 ? { words, days: 365 } : undefined,
  })
  const space = services.control.rows.get(accountId, 'learning_spaces', spaceId!)!
  services.control.rows.put(accountId, 'learning_spaces', {
    ...space,
    daily_new_target: DAILY_WORDS,
  })

  const context = page.context()
  await signInAs(page, emailAddress)
  await tab(page, 'Videos').click()
  await page.getByTestId('feed-task-capsule').first().waitFor()
  await page.close()
  await context.addInitScript(noteFirstFrame)
  await context.addInitScript(goToFeed)
  return (await start(context)).page
}

/** Opens a page, and tells how long it took from the navigation until a clip was playing. */
export async function start(context: BrowserContext, path = '/') {
  const page = await openApp(context, path)
  const mark = await page.waitForFunction(
    () => performance.getEntriesByName('playing')[0]?.startTime,
    undefined,
    { polling: 100 }, // asking in every frame would make the page draw frames that it doesn't need
  )
  return { page, ms: (await mark.jsonValue())! }
}

function noteFirstFrame(): void {
  addEventListener('playing', () => performance.mark('playing'), { capture: true, once: true })
}

/** A browser opens on the path. This learner presses "Videos" the moment that it is there. */
function goToFeed(): void {
  const observer = new MutationObserver(() => {
    const videos = document.querySelector<HTMLElement>('[role="tab"][aria-label="Videos"]')
    if (videos?.ariaSelected === 'true') observer.disconnect()
    else videos?.click()
  })
  observer.observe(document, { childList: true, subtree: true, attributes: true })
}

/** Taps, and tells how long it took from the lifted finger to the frame that shows the result. */
export async function timeTap(page: Page, target: string, result: string): Promise<number> {
  await page.bringToFront() // a page behind another gets a frame a second
  const timing = await page.evaluateHandle((selector) => {
    const isShown = () =>
      [...document.querySelectorAll(selector)].some((element) =>
        element.checkVisibility({ visibilityProperty: true }),
      )
    if (isShown()) throw new Error(`${selector} is there before the tap.`)
    const ms = new Promise<number>((resolve, reject) => {
      setTimeout(() => reject(new Error(`${selector} never came.`)), 30_000)
      const follow = async ({ timeStamp }: Event) => {
        do await new Promise(requestAnimationFrame)
        while (!isShown())
        // After this frame is painted, and before the tasks that wait behind it.
        await scheduler.postTask(() => {}, { priority: 'user-blocking' })
        resolve(performance.now() - timeStamp)
      }
      addEventListener('pointerup', follow, { capture: true, once: true })
    })
    return { ms }
  }, result)
  await page.locator(target).first().tap()
  return timing.evaluate(({ ms }) => ms)
}

/** Waits until the main thread has been idle for half a second, but no longer than five seconds. */
export const quiet = (page: Page) =>
  page.evaluate(async () => {
    const giveUpAt = performance.now() + 5000
    for (let calm = 0; calm < 5 && performance.now() < giveUpAt;) {
      const from = performance.now()
      await new Promise((resolve) => setTimeout(resolve, 100))
      calm = performance.now() - from < 130 ? calm + 1 : 0
    }
  })
