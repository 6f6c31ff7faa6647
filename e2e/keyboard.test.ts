/*
 * Checks where Tab, the arrow keys, Enter and Escape lead, where the focus goes when something
 * opens or closes, and what a screen reader is given. The focus is read from the page as a name,
 * and most expectations compare such names. The application may move the focus some time after a
 * key press has returned, so these checks are often polled. Each test opens a phone of its own,
 * but the settings of the services are shared and have to be put back.
 */
import type { Page } from 'playwright-core'
import { expect, it, onTestFinished } from 'vitest'
import { nextRow, shownClip } from './feed.ts'
import { newPhone, press, standStill, tab } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn, signInAs } from './signIn.ts'

const browser = await setUpBrowser()

/**
 * The name is the aria-label, or the text where there is none. Null means that nothing has the
 * focus, which the browser reports as the body.
 */
const focused = (page: Page) =>
  page.evaluate(() => {
    const { activeElement, body } = document
    if (!activeElement || activeElement === body) return null
    return activeElement.getAttribute('aria-label') ?? activeElement.textContent
  })

/**
 * The names of what Tab leads to, up to the given one. Not beyond the end of the page:
 * the browser takes the focus there, and gives it back at a time of its own.
 */
async function tabTo(page: Page, last: string): Promise<(string | null)[]> {
  const names = []
  // Presses Tab at least once, even if the focus is already on the wanted name: then it goes all
  // the way round. After 30 stops it gives up, and the caller gets a list that doesn't end in that
  // name.
  while (names.at(-1) !== last && names.length < 30) {
    await page.keyboard.press('Tab')
    names.push(await focused(page))
  }
  return names
}

/** What a screen reader finds on the page. */
async function readOut(page: Page): Promise<string[]> {
  // The browser's own tree is asked, since it also reflects what is hidden or inert, which a look
  // at the markup could miss.
  const session = await page.context().newCDPSession(page)
  const { nodes } = await session.send('Accessibility.getFullAXTree')
  // Other roles, such as plain text, are left out, so that a test can compare the whole list.
  const read = /^(button|tab|dialog|heading|link)$/
  return nodes
    .filter(({ ignored, role }) => !ignored && read.test(String(role?.value)))
    .map(({ role, name }) => `${role!.value} ${name?.value}`)
}

it('a guest goes everywhere by the keyboard, into the sheet and back out of it', async () => {
  const { page } = await newPhone(browser)
  await page.getByRole('button', { name: 'Pause video', disabled: false }).waitFor()
  await page.getByTestId('startup-artwork').waitFor({ state: 'detached' })
  const stops = await tabTo(page, 'Me')
  // Only the page in view takes part, not its neighbours in the feed. Then come the tabs.
  expect(stops.filter((name) => name === 'Pause video')).toHaveLength(1)
  expect(stops.slice(-5)).toEqual(['Path', 'Vocabulary', 'Videos', 'Listen', 'Me'])

  // One tab is pressed with Space and the next with Enter, because both keys have to work.
  await tab(page, 'Path').press('Space')
  await page.getByRole('heading', { name: 'Path' }).waitFor()
  await tab(page, 'Me').press('Enter')
  await page.getByRole('button').filter({ hasText: 'Sign in to see this' }).press('Enter')

  await page.getByRole('dialog', { name: 'Sign in or sign up' }).waitFor()
  await expect.poll(() => focused(page)).toBe('Help')
  // The focus is on Help already, so this is one full round through the sheet. If Tab could get
  // out, the tab bar behind would be among the stops.
  expect(await tabTo(page, 'Help')).not.toContain('Me')
  // Being out of reach of Tab isn't enough: the tabs must also be gone for a screen reader.
  expect((await readOut(page)).filter((line) => line.startsWith('tab'))).toEqual([])
  await page.keyboard.press('Escape')
  await expect.poll(() => focused(page)).toBe('Sign in or sign up')
})

it('the next clip takes the keyboard along, and its word is read out', async () => {
  const { page } = await newPhone(browser)
  await page.getByRole('button', { name: 'Pause video', disabled: false }).waitFor()
  await page.getByTestId('startup-artwork').waitFor({ state: 'detached' })
  await tabTo(page, 'Pause video')
  await nextRow(page)
  const word = shownClip(page).getByRole('heading')
  const spoken = page.getByTestId('spoken-word')
  // The button has the same name on every clip, so the name alone can't tell whether the focus
  // moved along. The count of 1 shows that it is inside the clip in view. All three values have to
  // be right in the same reading.
  await expect
    .poll(async () => ({
      focus: await focused(page),
      isInView: await shownClip(page).locator(':focus').count(),
      spoken: await spoken.textContent(),
    }))
    .toEqual({
      focus: 'Pause video',
      isInView: 1,
      spoken: expect.stringMatching(`^${await word.textContent()} .`),
    })
})

it('a dialog that comes by itself takes the keyboard, and gives it back', async () => {
  const { settings } = services.control
  const { updatePolicy } = settings
  const offer = { latestVersion: '9.0.0', updateUrl: 'https://pelto.test/app', policyRevision: 'k' }
  // Set before the phone is opened, so that the application finds the offer when it starts.
  settings.updatePolicy = { ...updatePolicy, ...offer }
  // Runs even if the test fails. Otherwise the dialog would also come up in later tests that use
  // these services.
  onTestFinished(() => void (settings.updatePolicy = updatePolicy))
  const { page } = await newPhone(browser)
  await page.getByTestId('native-soft-update-dialog').waitFor()

  await expect.poll(() => focused(page)).toBe('Version 9.0.0 is here')
  // The whole list is compared, so anything behind the dialog that could still be read out would
  // fail the test.
  expect(await readOut(page)).toEqual([
    'dialog Version 9.0.0 is here',
    expect.stringContaining('button'),
    expect.stringContaining('button'),
    'heading Version 9.0.0 is here',
  ])
  // From the title, the first Tab leads to the other button and the second to Reload.
  expect(await tabTo(page, 'Reload')).toHaveLength(2)
  await page.keyboard.press('Escape')
  await page.getByTestId('native-soft-update-dialog').waitFor({ state: 'detached' })
  await tab(page, 'Me').click({ trial: true }) // no longer inert
  const stops = await tabTo(page, 'Me')
  // Null would mean that the focus had dropped out of the page on the way.
  expect(stops, 'Tab goes on within the page').not.toContain(null)
  expect(stops.at(-1)).toBe('Me')
})

it('what is closed leads the keyboard back to what opened it', async () => {
  const { page } = await newPhone(browser)
  await page.getByTestId('startup-artwork').waitFor({ state: 'detached' })
  await tab(page, 'Path').press('Enter')
  const chart = page.getByRole('button', { name: 'Kana chart', exact: true })
  await chart.press('Enter')
  await page.getByRole('dialog', { name: 'Kana chart' }).waitFor()
  await page.keyboard.press('Escape')
  await expect.poll(() => focused(page)).toBe('Kana chart')
})

it('a list of words and a group of radio buttons are one stop each, with arrow keys inside', async () => {
  const { page } = await newPhone(browser, { size: 'small' })
  await signIn(page)
  await tab(page, 'Vocabulary').press('Enter')
  const words = page.getByTestId('vocabulary-row').getByRole('button', { name: /New$/ })
  // The arrow keys can only go as far as the rows that have loaded, so the eighth has to be there
  // first.
  await words.nth(7).waitFor()
  await words.first().focus()
  for (let row = 0; row < 7; row += 1) await page.keyboard.press('ArrowDown')
  // Matches only if the eighth row is itself the focused element.
  await words.nth(7).and(page.locator(':focus')).waitFor()
  // The list may still be scrolling the row into view, and its box would be measured on the way.
  await words.nth(7).evaluate(standStill)
  const [word, tabs] = [await words.nth(7).boundingBox(), await tab(page, 'Path').boundingBox()]
  expect(word!.y + word!.height, 'above the tab bar').toBeLessThan(tabs!.y)
  // A single stop shows that one Tab leaves the whole list, instead of going through the remaining
  // rows.
  expect(await tabTo(page, 'Path')).toEqual(['Path'])

  await tab(page, 'Me').press('Enter')
  await press(page, 'Settings')
  await press(page, 'Language')
  // Looked up anew at each use, so after the arrow key it stands for the newly checked button.
  const chosen = page.getByRole('radio', { checked: true })
  await chosen.getByText('English').waitFor()
  await chosen.focus()
  await page.keyboard.press('ArrowUp')
  await chosen.and(page.locator(':focus')).getByText('繁體中文').waitFor()
  // Going back must leave the group at once, not move to another radio button. Tab then returns to
  // the checked one.
  await page.keyboard.press('Shift+Tab')
  expect(await page.getByRole('radio').and(page.locator(':focus')).count()).toBe(0)
  await page.keyboard.press('Tab')
  await chosen.and(page.locator(':focus')).waitFor()

  await page.goBack()
  await expect.poll(() => focused(page)).toBe('Language')
})

it('a review is answered by the keyboard alone', async () => {
  // One word with a past gives the feed something to review.
  const { emailAddress } = await services.control.createAccount({ history: { words: 1, days: 1 } })
  const { page } = await newPhone(browser)
  await signInAs(page, emailAddress)
  await tab(page, 'Videos').press('Enter')
  await page.locator('[data-testid="feed-task-capsule"]:not([inert] *):visible').press('Enter')
  await page.getByTestId('feed-plan-start-review').press('Enter')
  // Looks only in the clip in view, and does so again for each press, since the buttons change as
  // the review goes on.
  const button = (name: string) => shownClip(page).getByRole('button', { name, exact: true })
  await button('I know it').press('Enter')
  const answer = page.getByTestId('recall-revealed')
  // Inside the callback, `it` is the answer's element, not the test function. Elements are
  // compared because the answer is a region with much text, not a button with a short name.
  await expect.poll(() => answer.evaluate((it) => it === document.activeElement)).toBe(true)
  await button('Actually, I got it wrong').press('Enter')
  await expect.poll(() => answer.evaluate((it) => it === document.activeElement)).toBe(true)
  await button('Next').press('Enter')
  await button('I know it').waitFor()
  await expect.poll(() => focused(page)).toContain('I know it')
})
