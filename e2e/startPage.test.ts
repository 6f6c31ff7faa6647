import { gzipSync } from 'node:zlib'
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { newPhone, openBrowser, url } from './learner.ts'
import { signIn } from './signIn.ts'

let browser: Browser
beforeAll(async () => void (browser = await openBrowser()))
afterAll(() => browser.close())

const MEGABYTE = 1024 * 1024

it('the start page is light enough for a slow line', async () => {
  const { context } = await newPhone(browser)
  const sizes = new Map<string, number>()
  const page = await context.newPage()
  page.on('response', async (response) => {
    if (!/javascript/.test(response.headers()['content-type'] ?? '')) return
    sizes.set(response.url(), gzipSync(await response.body()).length)
  })
  await page.goto(url())
  await page.getByRole('tab', { name: 'Videos' }).waitFor()
  await page.waitForLoadState('networkidle')
  const total = [...sizes.values()].reduce((sum, size) => sum + size, 0)
  expect(sizes.size).toBeGreaterThan(0)
  expect(total / MEGABYTE).toBeLessThan(1.5)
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
