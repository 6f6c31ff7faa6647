/*
 * Cuts the connection at awkward moments and checks that the learner finds everything as it was.
 * All tests but the last share one signed-in page and run in order, so each has to leave the app
 * where the next can reach its tab. The usual pattern is to note a state, go through tunnel, and
 * expect the same state again. One test fakes the loss within the page instead, to hit the moment
 * right after a click.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { beforeAll, expect, it } from 'vitest'
import type { TestAccount } from '../local-services/control.ts'
import { nextRow, playingVideos, shownClip, startReview } from './feed.ts'
import { newPhone, picture, press, tab } from './learner.ts'
import { startLesson, untilCard } from './lesson.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { enterCode, openSignIn, signInAs, signInSheet } from './signIn.ts'

const { control } = services
const KANA = 'mivelo:alphabet:hiragana:row:a'

const browser = await setUpBrowser()
type Phone = { context: BrowserContext; page: Page }
let learner: Phone
let page: Page
let account: TestAccount
beforeAll(async () => {
  // Three words learned on one day are the whole review of the second test.
  account = await control.createAccount({ history: { words: 3, days: 1 } })
  learner = await newPhone(browser, { size: 'small' })
  page = learner.page
  await signInAs(page, account.emailAddress)
})

/**
 * Exactly one video may play, and it must be the one on the screen.
 */
const plays = () => expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])
const word = () => shownClip(page).getByRole('heading').innerText()

/** The connection is lost, and comes back. */
async function tunnel({ context, page }: Phone = learner): Promise<void> {
  const notice = page.getByRole('heading', { name: 'Cannot reach mivelo' })
  await context.setOffline(true)
  await notice.waitFor()
  // The notice takes the place of the app, tabs included. That is why state could get lost here at
  // all.
  expect(await tab(page, 'Videos').count()).toBe(0)
  await context.setOffline(false)
  await notice.waitFor({ state: 'detached' })
}

it('a learner comes back from a lost connection to the clip that they were watching', async () => {
  await tab(page, 'Videos').click()
  await plays()
  // Moves off the first clip, or a feed that started afresh would look like one that came back.
  await nextRow(page)
  await plays()
  const before = await word()
  await tunnel()
  await plays()
  expect(await word()).toBe(before)
})

it('goes on with a review at the next question', async () => {
  await startReview(page, { words: 3 })
  await shownClip(page).getByRole('button', { name: 'I know it', exact: true }).click()
  await shownClip(page).getByRole('button', { name: 'Next', exact: true }).click()
  // The second question has to be reached before the cut: a review that began again would show the
  // first one.
  await expect.poll(word).toBe('犬')
  await tunnel()
  await expect.poll(word).toBe('犬')
})

it('finds what was typed, and a change saved that was made when the connection dropped', async () => {
  await tab(page, 'Me').click()
  await press(page, 'Settings')
  await press(page, 'Learning preferences')
  await press(page, 'Learning-day time zone')
  const field = page.getByRole('textbox', { name: 'IANA time zone' })
  // Typed but not yet saved, so the text exists only in the form.
  await field.fill('Pacific/Auckland')
  await tunnel()
  await expect.poll(() => field.inputValue()).toBe('Pacific/Auckland')
  // Click and loss happen in one call, with no round trip from the test between them. The change
  // is thus under way when the page hears that it is offline, one task later. The network itself
  // stays up.
  await page.getByRole('button', { name: 'Save' }).evaluate((save: HTMLElement) => {
    save.click()
    Object.defineProperty(navigator, 'onLine', { value: false, configurable: true })
    setTimeout(() => dispatchEvent(new Event('offline')))
  })
  await page.getByRole('heading', { name: 'Cannot reach mivelo' }).waitFor()
  await page.evaluate(() => {
    // Removes the property set above, so the browser's own value shows through again.
    Reflect.deleteProperty(navigator, 'onLine')
    dispatchEvent(new Event('online'))
  })
  // The change must have taken effect without a second press on Save.
  await page.getByText('In effect: Pacific/Auckland').waitFor()
  // Three screens were opened from the Me tab, so three steps back lead there again.
  await page.evaluate(() => history.go(-3))
})

it('finds the form of a new collection open, with its name', async () => {
  await tab(page, 'Vocabulary').click()
  await press(page, 'Manage study collections')
  await press(page, 'New')
  const name = page.getByLabel('Collection name')
  await name.fill('Kitchen')
  await tunnel()
  // Both the open form and the text in it have to survive; saving then proves that the form still
  // works.
  await expect.poll(() => name.inputValue()).toBe('Kitchen')
  await press(page, 'Save')
  await page.getByText('Kitchen', { exact: true }).waitFor()
  await press(page, 'Close')
})

it('finds the lesson at the card that was under way', async () => {
  await tab(page, 'Path').click()
  await startLesson(page, KANA)
  await untilCard(page, KANA, 0)
  await page.keyboard.press('Enter')
  // Past the first card, as a lesson that started over would be at card 0 and fail the check after
  // the tunnel.
  await untilCard(page, KANA, 1)
  await tunnel()
  await untilCard(page, KANA, 1)
  await picture(page, 'lesson-after-lost-connection')
})

it('a guest can still use the code that was on its way', async () => {
  // A phone of its own, since the shared one is signed in. The account is the same, so its address
  // is known to the services.
  const guest = await newPhone(browser, { size: 'small' })
  await openSignIn(guest.page)
  await press(guest.page, 'Continue with email or username')
  await guest.page.getByLabel('Email or username').fill(account.emailAddress)
  await press(guest.page, 'Continue')
  await guest.page.getByLabel('Six-digit code').waitFor()
  await tunnel(guest)
  // No new code is requested after the cut: the field must still be there and take the one asked
  // for before.
  await enterCode(guest.page, account.emailAddress)
  await signInSheet(guest.page).waitFor({ state: 'detached' })
  await tab(guest.page, 'Me').waitFor()
})
