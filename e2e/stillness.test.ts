/*
 * Walks a small phone through the tabs, sign-in and settings and fails if the browser reports a
 * layout shift on the way. An observer that is installed before the page's own scripts collects
 * the shifts in a list on `window`, and the test reads the list once at the end. A full page load
 * would begin a new list, so the walk goes by clicks.
 */
import { expect, it } from 'vitest'
import { openApp, PHONES } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn } from './signIn.ts'

const browser = await setUpBrowser()

type Moved = PerformanceEntry & { value: number; sources: { node: Node | null }[] }

/** Runs in the page, before anything else. */
function watchLayout() {
  const moved: string[] = []
  Object.assign(window, { moved })
  new PerformanceObserver((list) => {
    // Shifts of 0.0001 or less are ignored. What is kept is the text of the nodes that moved, so a
    // failed comparison names them; a node that is gone leaves an empty entry.
    for (const { value, sources } of list.getEntries() as Moved[])
      if (value > 0.0001) moved.push(sources.map(({ node }) => node?.textContent).join(', '))
  }).observe({ type: 'layout-shift', buffered: true })
}

it('nothing that is drawn moves by itself afterwards', async () => {
  const context = await browser.newContext({
    viewport: PHONES.small,
    locale: 'en-US',
    ignoreHTTPSErrors: true,
  })
  await context.addInitScript(watchLayout)
  const page = await openApp(context)
  const open = async (role: 'tab' | 'button', name: string, heading = name) => {
    await page.getByRole(role, { name, exact: true }).click()
    await page.getByRole('heading', { name: heading, exact: true }).waitFor()
  }
  await page.getByTestId('startup-artwork').waitFor({ state: 'detached' })
  for (const name of ['Path', 'Listen']) await open('tab', name)
  await page.getByRole('tab', { name: 'Vocabulary' }).click()
  await page.getByRole('button', { name: 'Look up' }).waitFor()
  await page.getByRole('tab', { name: 'Videos' }).click()
  await signIn(page)
  await page.getByRole('tab', { name: 'Me' }).click()
  await open('button', 'Settings')
  await open('button', 'Language')
  // The button and the heading it leads to have different names here, hence the third argument.
  await open('button', 'Back to settings', 'Settings')
  await open('button', 'Study material')
  await page.waitForTimeout(300) // what moves late would move now
  expect(await page.evaluate(() => (window as unknown as { moved: string[] }).moved)).toEqual([])
})
