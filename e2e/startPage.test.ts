import { gzipSync } from 'node:zlib'
import type { Response, Route } from 'playwright-core'
import { expect, it, vi } from 'vitest'
import { playingVideos } from './feed.ts'
import { newPhone, openApp, tab } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn } from './signIn.ts'

const browser = await setUpBrowser()

const MEGABYTE = 1024 * 1024

/** The bundler's scripts, except for the two that the page itself names. */
const LATER_SCRIPTS = /\/_expo\/static\/js\/web\/(?!entry-|__expo-metro-runtime-)/

/** What a browser of 2023 lacks. */
function forgetNewFeatures(): void {
  Reflect.deleteProperty(Promise, 'withResolvers')
  Reflect.deleteProperty(AbortSignal, 'any')
  Reflect.deleteProperty(Element.prototype, 'checkVisibility')
  Reflect.deleteProperty(Array.prototype, 'toSpliced')
}

it('plays the first clip in an older browser with a light first script, and can fetch a page again that did not come', async () => {
  const { context, page: first } = await newPhone(browser)
  await first.close()
  await context.route(LATER_SCRIPTS, (route) => route.abort())
  const scripts = new Map<string, Response>()
  context.on('response', (response) => {
    if (/javascript/.test(response.headers()['content-type'] ?? ''))
      scripts.set(response.url(), response)
  })
  await context.addInitScript(forgetNewFeatures)
  const page = await openApp(context)
  await expect.poll(() => playingVideos(page)).toHaveLength(1)
  const bodies = await Promise.all([...scripts.values()].map((script) => script.body()))
  const total = bodies.reduce((sum, body) => sum + gzipSync(body).length, 0)
  expect(scripts.size).toBeGreaterThan(0)
  expect(total / MEGABYTE).toBeLessThan(1.5)

  await tab(page, 'Path').click()
  const failure = page.getByTestId('error-page')
  await failure.waitFor()
  await context.unroute(LATER_SCRIPTS)
  await failure.getByRole('button').click()
  await page.getByTestId('course-directory-selector').waitFor()
})

it.each([
  { lost: 'the first script', file: /\/entry-/ },
  { lost: 'the style sheet', file: /\.css$/ },
  { lost: "the database's worker", file: /\/@powersync\/worker\.js$/ },
  { lost: 'a part of the database engine', file: /\.wasm$/ },
])('starts all the same when the line breaks with $lost', async ({ file }) => {
  const BREAK_MS = 3000
  let backAt = Infinity
  services.control.plan(({ path }) => {
    if (backAt === Infinity && file.test(path)) backAt = Date.now() + BREAK_MS
    return backAt < Infinity && Date.now() < backAt ? { drop: 'request' } : undefined
  })
  const { page } = await newPhone(browser)
  await page.waitForFunction(() => [...document.styleSheets].some(({ href }) => href))
  await page.getByRole('tab', { name: 'Videos' }).waitFor()
  expect(Date.now()).toBeGreaterThan(backAt)
})

it('says so when its first script never comes, and starts all the same once it does', async () => {
  const { context, page } = await newPhone(browser, { path: '/health/live' })
  const starts = vi.fn<(route: Route) => Promise<void>>((route) => route.abort())
  await context.route(/\/entry-/, starts)
  await page.goto(services.url)
  await page.getByText('mivelo can’t be loaded.').waitFor()
  expect(starts).toHaveBeenCalledTimes(4)

  await context.unroute(/\/entry-/)
  await page.reload()
  await page.getByRole('tab', { name: 'Videos' }).waitFor()
  expect(await page.evaluate(() => history.state)).not.toHaveProperty('failedStarts')
})

it('fetches the other pages before they are asked for', async () => {
  const { page } = await newPhone(browser)
  await page.waitForFunction(() =>
    performance.getEntriesByType('resource').some(({ name }) => name.includes('/settingsRoutes-')),
  )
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
