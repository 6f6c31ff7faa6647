import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { glimpse, newPhone, picture, press, tab } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { control, signIn } from './signIn.ts'

const browser = await setUpBrowser()

const CLIP = `clp_${'0'.repeat(32)}`

const sheet = (page: Page) => page.getByRole('heading', { name: 'Sign in to mivelo' })
const isSelected = (page: Page, name: string) =>
  page.getByRole('tab', { name, exact: true, selected: true }).waitFor()

const openPage = async (path = '/') => (await newPhone(browser, { size: 'small', path })).page

it('a guest looks at every page, and is asked to sign in where an account is needed', async () => {
  const page = await openPage()
  await tab(page, 'Videos').waitFor()
  await picture(page, 'guest-home')
  const marks = {
    Path: page.getByRole('heading', { name: 'Path', exact: true }),
    Vocabulary: page.getByRole('button', { name: 'Look up' }),
    Listen: page.getByRole('heading', { name: 'Listen', exact: true }),
    Me: page.getByRole('button').filter({ hasText: 'Sign in to see this' }),
  }
  for (const [name, mark] of Object.entries(marks)) {
    await tab(page, name).click()
    await mark.waitFor()
    await isSelected(page, name)
  }
  for (const close of [() => press(page, 'Close'), () => page.goBack()]) {
    await marks.Me.click()
    await sheet(page).waitFor()
    await close()
    await sheet(page).waitFor({ state: 'detached' })
    await isSelected(page, 'Me')
  }
})

it('a link to a clip waits until there is somebody to learn', async () => {
  const page = await openPage(`/?clip=${CLIP}`)
  await tab(page, 'Videos').waitFor()
  expect(page.url()).toContain(CLIP)
  await signIn(page, { withoutSpace: true })
  await page.waitForURL((url) => !url.search)
  await isSelected(page, 'Videos')
})

it('who finds no place to learn can leave or try again, and hears when the network is back', async () => {
  const page = await openPage()
  const failure = { path: '/v1/account/learning/initialize', status: 500, times: 1000 }
  await control(page, 'plans', 'POST', failure)
  await signIn(page, { withoutSpace: true })
  await page.getByRole('heading', { name: 'Something went wrong' }).waitFor()
  await page.getByRole('button', { name: 'Sign out' }).waitFor()
  await picture(page, 'account-error')

  await page.context().setOffline(true)
  await page.getByText('Cannot reach mivelo').waitFor()
  await glimpse(page, 'Back online', () => page.context().setOffline(false))
  await picture(page, 'back-online')
  await page.getByText('Back online').waitFor({ state: 'detached' })

  await page.getByTestId('error-page').waitFor()
  await control(page, 'plans', 'DELETE')
  await press(page, 'Reload')
  await tab(page, 'Me').waitFor()
})
