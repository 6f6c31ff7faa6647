import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { newPhone, picture, press, tab } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { control, signIn } from './signIn.ts'

const browser = await setUpBrowser()

/** Records the languages that the page is in from now on. */
async function watchLanguage(page: Page): Promise<() => Promise<string[]>> {
  await page.evaluate(() => {
    const seen: string[] = []
    const { documentElement } = document
    new MutationObserver(() => seen.push(documentElement.lang)).observe(documentElement, {
      attributeFilter: ['lang'],
    })
    Object.assign(window, { seenLanguages: seen })
  })
  return () => page.evaluate(() => (window as unknown as { seenLanguages: string[] }).seenLanguages)
}

it('a learner finds the settings, learns in another language, and signs out', async () => {
  const { page } = await newPhone(browser, { size: 'small' })
  const emailAddress = await signIn(page)
  await tab(page, 'Me').click()
  await page.getByRole('heading', { name: emailAddress.split('@')[0], exact: true }).waitFor()
  await press(page, 'Settings')
  await page.getByRole('button', { name: 'Language' }).waitFor()
  await picture(page, 'settings')

  await press(page, 'Language')
  await page.getByRole('radio', { name: '繁體中文' }).click()
  const languages = await watchLanguage(page)
  await press(page, 'Save')
  await page.getByRole('heading', { name: '設定' }).waitFor()
  await page.getByRole('button', { name: '使用語言' }).getByText('繁體中文').waitFor()
  expect(await languages()).toEqual(['zh-Hant'])

  await press(page, '登出')
  await page.getByTestId('feed-pager').waitFor()
  await tab(page, '影片').waitFor() // the guest keeps the language
})

it('a version that is no longer supported stops, and goes on when the server allows it', async () => {
  const { page } = await newPhone(browser, { size: 'small' })
  const updatePolicy = await page.evaluate(async () =>
    (await fetch('/v1/client/update-policy')).json(),
  )
  const demand = { latestVersion: '2.0.0', minSupportedVersion: '2.0.0', policyRevision: 'e2e' }
  await control(page, 'settings', 'PATCH', { updatePolicy: { ...updatePolicy, ...demand } })
  await page.reload()
  await page.getByRole('heading', { name: 'Update to keep using the app' }).waitFor()
  expect(await page.getByRole('tab').count()).toBe(0)
  await picture(page, 'forced-update')
  // The same old version may come again. Then the page stops as before, and doesn't load by itself.
  await Promise.all([page.waitForEvent('load'), press(page, 'Reload')])
  await page.getByRole('heading', { name: 'Update to keep using the app' }).waitFor()

  await control(page, 'settings', 'PATCH', { updatePolicy })
  await press(page, 'Check again')
  await tab(page, 'Me').waitFor()
})
