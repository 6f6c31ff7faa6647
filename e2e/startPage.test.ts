import { gzipSync } from 'node:zlib'
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { playingVideos } from './feed.ts'
import { newPhone, openApp, openBrowser, tab } from './learner.ts'
import { signIn } from './signIn.ts'

let browser: Browser
beforeAll(async () => void (browser = await openBrowser()))
afterAll(() => browser.close())

const MEGABYTE = 1024 * 1024

/** What the bundler has made, but for the two scripts that the page itself names. */
const LATER_SCRIPTS = /\/_expo\/static\/js\/web\/(?!entry-|__expo-metro-runtime-)/

it('plays the first clip with a light first script, and can fetch a page again that did not come', async () => {
  const { context, page: first } = await newPhone(browser)
  await first.close()
  await context.route(LATER_SCRIPTS, (route) => route.abort())
  const sizes = new Map<string, number>()
  context.on('response', async (response) => {
    if (!/javascript/.test(response.headers()['content-type'] ?? '')) return
    sizes.set(response.url(), gzipSync(await response.body()).length)
  })
  const page = await openApp(context)
  await expect.poll(() => playingVideos(page)).toHaveLength(1)
  const total = [...sizes.values()].reduce((sum, size) => sum + size, 0)
  expect(sizes.size).toBeGreaterThan(0)
  expect(total / MEGABYTE).toBeLessThan(1.5)

  await tab(page, 'Path').click()
  const failure = page.getByTestId('error-page')
  await failure.waitFor()
  await context.unroute(LATER_SCRIPTS)
  await failure.getByRole('button').click()
  await page.getByTestId('course-directory-selector').waitFor()
})

it('fetches the other pages before they are asked for', async () => {
  const { page } = await newPhone(browser)
  await page.waitForRequest(/\/settingsRoutes-/)
})

it('says when the network is gone, and works as before when it is back', async () => {
  const { context, page } = await newPhone(browser)
  await page.getByRole('tab', { name: 'Videos' }).waitFor()
  await context.setOffline(true)
  await page.getByText('Cannot reach mivelo').waitFor()
  expect(await page.getByRole('tab').count()).toBe(0)

  await context.setOffline(false)
  await page.getByRole('tab', { name: 'Videos' }).waitFor()
  await signIn(page) // the main pages come only once the server has answered
  await page.getByRole('tab', { name: 'Me' }).waitFor()
})
