import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { playingVideos, shownClip, swipe } from './feed.ts'
import { newPhone, picture, press, tab, visit } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signInAs } from './signIn.ts'

const browser = await setUpBrowser()

const row = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const capsule = (page: Page) =>
  page.locator('[data-testid="feed-task-capsule"]:not([inert] *):visible')

async function signedIn(emailAddress: string): Promise<Page> {
  const { page } = await newPhone(browser, { size: 'small' })
  await signInAs(page, emailAddress)
  await tab(page, 'Videos').click()
  await capsule(page).waitFor()
  return page
}

it('a new daily target and time zone hold here and on a second phone', async () => {
  const { accountId, emailAddress } = await services.control.createAccount({ wordbooks: ['N5'] })
  const page = await signedIn(emailAddress)
  await tab(page, 'Me').click()
  await press(page, 'Settings')
  await press(page, 'Study reminders')
  await page.getByText('They work in the phone app only').waitFor()
  await picture(page, 'reminders')
  await page.goBack()
  await press(page, 'Learning preferences')

  await press(page, 'New words a day')
  await page.getByRole('textbox', { name: 'New words each day' }).fill('23')
  await press(page, 'Save')
  await page.getByText('Goal saved').waitFor()
  await picture(page, 'daily-target')
  await page.goBack()

  await press(page, 'Learning-day time zone')
  await page.getByRole('textbox', { name: 'IANA time zone' }).fill('pacific/auckland')
  await press(page, 'Save')
  await page.getByText('In effect: Pacific/Auckland').waitFor()
  await picture(page, 'time-zone')
  await expect
    .poll(() => JSON.stringify(services.control.rows.list(accountId, 'learning_spaces')))
    .toMatch(/^(?=.*"daily_new_target":23)(?=.*Pacific\/Auckland)/)
  await page.evaluate(() => history.go(-3))
  await tab(page, 'Videos').click()
  await expect.poll(() => capsule(page).getAttribute('aria-label')).toContain('23')
  await page.context().close()

  const second = await signedIn(emailAddress)
  await expect.poll(() => capsule(second).getAttribute('aria-label')).toContain('23')
  await visit(second, '/preferences/time-zone')
  await second.getByText('In effect: Pacific/Auckland').waitFor()
})

it('the clip waits for the assistant, consent comes and goes, and storage can be cleared', async () => {
  const { emailAddress } = await services.control.createAccount({ wordbooks: ['N5'] })
  const page = await signedIn(emailAddress)
  await swipe(page, { x: -220 })
  await shownClip(page).waitFor()
  await expect.poll(() => playingVideos(page)).toHaveLength(1)
  await press(page, 'AI')
  await page.getByTestId('assistant-subject').getByText('猫').waitFor()
  await expect.poll(() => playingVideos(page)).toEqual([])
  await picture(page, 'assistant')
  await press(page, 'Keep learning')
  await expect.poll(() => playingVideos(page)).toHaveLength(1)

  await tab(page, 'Me').click()
  await press(page, 'Settings')
  await row(page, 'AI explanations').getByText('Not allowed').click()
  await row(page, 'Agree and continue').waitFor()
  await picture(page, 'ai-consent')
  await press(page, 'Agree and continue')
  await row(page, 'AI explanations').getByText('Allowed', { exact: true }).click()
  await press(page, 'Withdraw')
  await row(page, 'AI explanations').getByText('Not allowed').waitFor()

  await press(page, 'Free up space')
  const cacheMegabytes = async () =>
    parseFloat((await page.getByText(/^Cache: [\d.]+ MB$/).innerText()).slice('Cache: '.length))
  const before = await cacheMegabytes()
  await press(page, 'Clear Cache')
  await page.getByRole('dialog', { name: 'Clear the cache?' }).waitFor()
  await press(page, 'Clear')
  await page.getByText('All cleared.').waitFor()
  await expect.poll(cacheMegabytes).toBeLessThan(before)
  await picture(page, 'storage')

  await page.evaluate(() => history.go(-2))
  await tab(page, 'Videos').click()
  await expect.poll(() => playingVideos(page)).toHaveLength(1)
})
