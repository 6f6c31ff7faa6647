import type { Browser } from 'playwright-core'
import { afterAll, beforeEach } from 'vitest'
import { openBrowser, picture } from './learner.ts'
import { services } from './services.ts'

/**
 * One browser for a test file. The phones that a test opens are closed after it, or their clips
 * would play on and slow down all later tests. Those opened in `beforeAll` stay.
 * A test that fails leaves a picture of each open page, and no test leaves its planned faults.
 */
export async function setUpBrowser(): Promise<Browser> {
  const browser = await openBrowser()
  afterAll(() => browser.close())
  beforeEach(({ task }) => {
    const kept = browser.contexts()
    return async () => {
      if (task.result?.state === 'fail') await pictureAll(browser, `failed/${task.name}`)
      services.control.clearPlans()
      const opened = browser.contexts().filter((context) => !kept.includes(context))
      await Promise.all(opened.map((context) => context.close()))
    }
  })
  return browser
}

/** A page that hangs gives no picture, which is no further failure. */
function pictureAll(browser: Browser, name: string): Promise<unknown> {
  const pages = browser.contexts().flatMap((context) => context.pages())
  return Promise.allSettled(pages.map((page, index) => picture(page, `${name} ${index + 1}`)))
}
