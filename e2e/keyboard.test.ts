import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest'
import { newPhone, openBrowser, tab } from './learner.ts'
import { control } from './signIn.ts'

let browser: Browser
beforeAll(async () => void (browser = await openBrowser()))
afterAll(() => browser.close())

const focused = (page: Page) =>
  page.evaluate(() => {
    const { activeElement, body } = document
    if (!activeElement || activeElement === body) return null
    return activeElement.getAttribute('aria-label') ?? activeElement.textContent
  })

/** The names of what Tab leads to, until it leaves the page. */
async function tabThrough(page: Page): Promise<(string | null)[]> {
  const names = []
  for (let step = 0; step < 30; step += 1) {
    await page.keyboard.press('Tab')
    const name = await focused(page)
    if (name === null) break
    names.push(name)
  }
  return names
}

/** What a screen reader finds on the page. */
async function readOut(page: Page): Promise<string[]> {
  const session = await page.context().newCDPSession(page)
  const { nodes } = await session.send('Accessibility.getFullAXTree')
  const read = /^(button|tab|dialog|heading|link)$/
  return nodes
    .filter(({ ignored, role }) => !ignored && read.test(String(role?.value)))
    .map(({ role, name }) => `${role!.value} ${name?.value}`)
}

it('a guest goes everywhere by the keyboard, into the sheet and back out of it', async () => {
  const { page } = await newPhone(browser)
  await tab(page, 'Videos').waitFor()
  await page.getByTestId('startup-artwork').waitFor({ state: 'detached' })
  const stops = await tabThrough(page)
  // Of the feed only the page in view, then the tabs.
  expect(stops.filter((name) => name === 'Pause video')).toHaveLength(1)
  expect(stops.slice(-5)).toEqual(['Path', 'Vocabulary', 'Videos', 'Listen', 'Me'])
  await tab(page, 'Path').press('Space')
  await page.getByRole('heading', { name: 'Path' }).waitFor()
  await tab(page, 'Me').press('Enter')
  await page.getByRole('button').filter({ hasText: 'Sign in to see this' }).press('Enter')

  await page.getByRole('dialog', { name: 'Sign in or sign up' }).waitFor()
  await expect.poll(() => focused(page)).toBe('Help')
  expect(await tabThrough(page)).not.toContain('Me')
  expect((await readOut(page)).filter((line) => line.startsWith('tab'))).toEqual([])
  await page.keyboard.press('Escape')
  await expect.poll(() => focused(page)).toBe('Sign in or sign up')
})

it('a dialog that comes by itself takes the keyboard, and gives it back', async () => {
  const { page } = await newPhone(browser)
  await tab(page, 'Me').waitFor()
  const updatePolicy = await page.evaluate(async () =>
    (await fetch('/v1/client/update-policy')).json(),
  )
  const offer = { latestVersion: '9.0.0', updateUrl: 'https://pelto.test/app', policyRevision: 'k' }
  await control(page, 'settings', 'PATCH', { updatePolicy: { ...updatePolicy, ...offer } })
  // Not sooner: the application asks again, and closes the dialog of an offer that was withdrawn.
  onTestFinished(async () => void (await control(page, 'settings', 'PATCH', { updatePolicy })))
  await page.reload()
  await page.getByTestId('native-soft-update-dialog').waitFor()

  await expect.poll(() => focused(page)).toBe('Version 9.0.0 is here')
  expect(await readOut(page)).toEqual([
    'dialog Version 9.0.0 is here',
    expect.stringContaining('button'),
    expect.stringContaining('button'),
    'heading Version 9.0.0 is here',
  ])
  expect(await tabThrough(page)).toHaveLength(2)
  await page.keyboard.press('Escape')
  await page.getByTestId('native-soft-update-dialog').waitFor({ state: 'detached' })
  expect(await tabThrough(page)).toContain('Me')
})
