/*
 * Checks with real browser windows that a changed language setting travels between the phones of
 * one learner, survives a lost connection or an ended session, and stays apart from the data of
 * other learners. The interface language is the evidence throughout: labels turn Chinese as soon
 * as the setting applies, so a button's name tells whose data a page is using.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { newPhone, openApp, picture, press, visit } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { endSession, fillSignInSheet, openSignIn, signIn, signInAs } from './signIn.ts'

const browser = await setUpBrowser()

const choice = (page: Page, name: string) => page.getByRole('radio', { name })

async function openLanguages(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Me', exact: true }).click()
  await press(page, 'Settings')
  await press(page, 'Language')
  // Waits until English is the checked choice, so this also fails for a learner whose language is
  // another one.
  await choice(page, 'English').and(page.locator('[aria-checked=true]')).waitFor()
}

async function signOut(page: Page, name: string): Promise<void> {
  await visit(page, '/account-management')
  await press(page, name)
  await page.getByRole('button', { name }).waitFor({ state: 'detached' })
}

/** Blocks all requests that carry the learner's data, up or down. */
async function cutOffData(context: BrowserContext): Promise<() => Promise<void>> {
  const data = /\/(v1\/state|v1\/sync|sync)\//
  await context.route(data, (route) => route.abort('internetdisconnected'))
  // The caller has to run what is returned, or the context stays cut off.
  return () => context.unroute(data)
}

it('a change made on one phone without a connection reaches the other one afterwards', async () => {
  const first = await newPhone(browser)
  const second = await newPhone(browser)
  const address = await signIn(first.page)
  await signInAs(second.page, address)
  await openLanguages(first.page)
  await openLanguages(second.page)

  // Both phones have loaded by now, so the change is the only thing that the cut is meant to hold
  // back.
  const reconnect = await cutOffData(first.context)
  await choice(first.page, '繁體中文').click()
  await press(first.page, 'Save')
  await first.page.getByRole('heading', { name: '設定' }).waitFor()
  // Read once without waiting: the second phone must still have the old choice while the first
  // already shows the new one.
  expect(await choice(second.page, 'English').getAttribute('aria-checked')).toBe('true')

  await reconnect()
  // The second page is neither reloaded nor touched, so the change has to arrive by itself.
  await choice(second.page, '繁體中文').and(second.page.locator('[aria-checked=true]')).waitFor()
  await picture(second.page, 'changed-elsewhere')
})

it('a window stays in step with the server when another one of the same browser is hidden', async () => {
  const other = await newPhone(browser)
  const { context, page: hidden } = await newPhone(browser)
  const address = await signIn(hidden)
  await signInAs(other.page, address)
  await openLanguages(other.page)
  const page = await openApp(context)
  await openLanguages(page)
  // Setting the property alone would tell nobody, so the event is sent by hand as well.
  await hidden.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  await page.waitForTimeout(1000) // it would have disconnected by now

  await choice(other.page, '繁體中文').click()
  await press(other.page, 'Save')
  await choice(page, '繁體中文').and(page.locator('[aria-checked=true]')).waitFor()
})

it('a session that is ended elsewhere takes no unsent change with it', async () => {
  const { context, page } = await newPhone(browser)
  const address = await signIn(page)
  await openLanguages(page)
  const reconnect = await cutOffData(context)
  await choice(page, '繁體中文').click()
  await press(page, 'Save')
  await page.getByRole('heading', { name: '設定' }).waitFor()
  await endSession(page)

  await page.goto(new URL('/', page.url()).href)
  // The Chinese label shows that the unsent change outlived the session on this phone.
  await press(page, '關閉') // the sheet has opened by itself
  await reconnect()
  await signInAs(page, address)
  // A new phone has nothing stored, so a Chinese tab there proves that the change reached the
  // server.
  const other = await newPhone(browser)
  await signInAs(other.page, address)
  await other.page.getByRole('tab', { name: '詞彙' }).waitFor()
})

it('learners who share a phone find their own data again, even when the server is silent', async () => {
  const { context, page } = await newPhone(browser)
  const address = await signIn(page)
  await openLanguages(page)
  await choice(page, '繁體中文').click()
  await press(page, 'Save')
  await signOut(page, '登出')

  await page.goto(new URL('/', page.url()).href)
  // No address is passed, so this is another learner; `openLanguages` then finds English checked,
  // not the choice of the one before.
  await signIn(page)
  await openLanguages(page)
  await signOut(page, 'Sign out')

  await openSignIn(page) // on a clip of the guest's feed, which needs the server
  // A handler that neither answers nor aborts leaves the request pending. That differs from
  // `cutOffData`, where requests fail at once and the app can notice it.
  await context.route(/\.localhost(:\d+)?\/(v1|sync)\//, () => {}) // it never answers
  await fillSignInSheet(page, address)
  await page.getByRole('tab', { name: '詞彙' }).waitFor()
  await picture(page, 'back-without-server')
})
