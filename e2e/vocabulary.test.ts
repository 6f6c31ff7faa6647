/*
 * Drives the vocabulary screens as a learner would: marking words by swipes, saving words and
 * clips, building a collection, and scrolling a very long list. The helpers at the top work on one
 * shared `page`, which has to be assigned before any of them is called. The tests of the new
 * learner use one account and build on each other, so they need their order: the second expects
 * the first word to be mastered already. The last test signs in on a phone of its own, and
 * `scrollThrough` does its measuring inside the browser.
 */
import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { loadContent } from '../local-services/content/loadContent.ts'
import { holdClip, swipe } from './feed.ts'
import { clickAtRest, newPhone, picture, press, standStill, tab, visit } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn } from './signIn.ts'

const { books, words } = loadContent()
/**
 * The feed is expected to offer the words of the first book in their order, so these two are what
 * a new learner meets first.
 */
const [first, second] = books[0]!.wordIds.map((id) => words.find((word) => word.id === id)!.word)

const browser = await setUpBrowser()
let page: Page

/**
 * Leaves out whatever is hidden or lies inside an inert part, so that a match is something the
 * learner can see and use.
 */
const shown = (testId: string) => page.locator(`[data-testid="${testId}"]:not([inert] *):visible`)
const list = (name: string) => page.getByTestId(`vocabulary-list-${name}`)
/**
 * The label begins with the word and a space, which keeps longer words with the same beginning
 * out. `hasStatus` reads the status from the end of the same label.
 */
const rowOf = (name: string, word: string) =>
  list(name).getByRole('button', { name: new RegExp(`^${word} .*, `) })
const hasStatus = (row: Locator, status: string) =>
  expect.poll(() => row.getAttribute('aria-label')).toMatch(new RegExp(`, ${status}$`))

/**
 * Drags a row sideways by `distance` pixels, to the left when negative. The touches go through the
 * browser's debugging protocol, because Playwright's own touchscreen can only tap. For a row at x
 * 0 that is 360 wide, -100 starts at 180 and moves over 160, 130 and 100 to 80.
 */
async function swipeRow(row: Locator, distance: number): Promise<void> {
  // Hovering waits until the row is no longer busy and stands still, and scrolls it into view.
  // Measured earlier, the box could be out of date when the touch begins.
  await row.and(page.locator(':not([aria-busy="true"])')).hover()
  const { x, y, width, height } = (await row.boundingBox())!
  const session = await page.context().newCDPSession(page)
  const at = (share: number) => [{ x: x + width / 2 + distance * share, y: y + height / 2 }]
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) })
  for (const share of [0.2, 0.5, 0.8, 1])
    await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(share) })
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await session.detach()
}

async function lookUp(word: string): Promise<Locator> {
  await tab(page, 'Vocabulary').click()
  await press(page, 'Look up')
  await page.getByRole('textbox').fill(word)
  await rowOf('search', word).getByText('In your list').waitFor()
  // A locator is looked up anew at each use, so callers can keep it while the row is redrawn.
  return rowOf('search', word)
}

async function feedBeginsWith(word: string): Promise<void> {
  await tab(page, 'Videos').click()
  // The first character is enough, so 食べます would count for 食べる too. Several matches are fine,
  // hence `first`.
  await shown('subtitle-card').getByText(word.slice(0, 1)).first().waitFor()
}

describe('a new learner', () => {
  let accountId: string
  beforeAll(async () => {
    ;({ page } = await newPhone(browser, { size: 'small' }))
    accountId = services.control.accountOf(await signIn(page))
  })
  afterAll(() => page.context().close())

  it('swipes a word out of the feed, unless that is undone', async () => {
    await feedBeginsWith(first!)
    const row = await lookUp(first!)
    const isCaptionShown = () => !!document.querySelector('[data-testid="status-caption"]')
    // The wait starts together with the swipe; started afterwards, it could miss a caption that is
    // shown only briefly.
    await Promise.all([page.waitForFunction(isCaptionShown), swipeRow(row, -100)])
    await hasStatus(row, 'Mastered')
    // The same swipe on a mastered word takes the mark back.
    await swipeRow(row, -100)
    await hasStatus(row, 'New')
    await tab(page, 'Videos').click()
    await shown('clip-action-bar').getByRole('button', { name: 'Know it' }).waitFor()

    await tab(page, 'Vocabulary').click()
    // The search is still open when the tab is chosen again, so `row` stays valid.
    await page.locator('input:focus').waitFor()
    await hasStatus(row, 'New')
    // Taken before the third swipe, so the time of an earlier mark can't pass for this one below.
    const markedAfter = Date.now()
    await swipeRow(row, -100)
    await hasStatus(row, 'Mastered')
    await press(page, 'Back to the list')
    await tab(page, 'Mastered 1').waitFor()
    await picture(page, 'vocabulary-home')
    const top = list('todo').getByTestId('vocabulary-row').first()
    const { y } = (await top.boundingBox())!
    await swipe(page, { y: -150 })
    await expect.poll(async () => (await top.boundingBox())!.y).toBeLessThan(y - 100)
    // The server chooses the feed's words, so it has to know first.
    const marks = () => services.control.rows.list(accountId, 'manual_mastery')
    await expect.poll(() => Date.parse(String(marks()[0]?.updated_at))).toBeGreaterThan(markedAfter)
    // Loads the app afresh, so that the feed starts from the choice the server makes now that it
    // knows the mark.
    await page.reload()
    await feedBeginsWith(second!)
  })

  it('finds a word and a clip that were saved in the feed, and the way back to the clip', async () => {
    await feedBeginsWith(second!)
    await shown('subtitle-card').getByText(second!, { exact: true }).tap()
    await press(page, 'See the full entry')
    await press(page, 'Save word')
    const unsave = page.getByRole('button', { name: 'Remove from saved words' })
    await unsave.waitFor()
    await page.keyboard.press('Escape')
    // The entry has to be gone before the card's own close button is tapped.
    await unsave.waitFor({ state: 'detached' })
    await page
      .getByTestId('word-explanation-card')
      .getByRole('button', { name: 'Close', exact: true })
      .tap()
    await holdClip(page)
    await press(page, 'Save')
    await page.getByRole('button', { name: 'Saved', exact: true }).waitFor()
    await page.keyboard.press('Escape')

    await visit(page, '/vocabulary')
    await page.getByRole('button', { name: new RegExp(`^${second} · `) }).click()
    await page.getByRole('button', { name: 'Remove saved word' }).waitFor()
    await picture(page, 'vocabulary-saved-word')
    await press(page, 'Open the clip it came from')
    await shown('subtitle-card').getByText(second!, { exact: true }).waitFor()

    await visit(page, '/clips')
    const saved = page.getByRole('button', { name: new RegExp(`${second}.*。`) })
    await saved.waitFor()
    await picture(page, 'vocabulary-saved-clips')
    await saved.click()
    await shown('subtitle-card').getByText(second!, { exact: true }).waitFor()
  })

  it('makes a collection, fills, renames and chooses it, and the feed follows', async () => {
    await tab(page, 'Vocabulary').click()
    await press(page, 'Manage study collections')
    await press(page, 'New')
    await page.getByLabel('Collection name').fill('Kitchen')
    await press(page, 'Save')
    // Focus has to return to the button that opened the form; after the rename below it is the
    // rename button.
    await page
      .getByRole('button', { name: 'New', exact: true })
      .and(page.locator(':focus'))
      .waitFor()
    await press(page, 'Rename collection Kitchen')
    await page.getByLabel('Collection name').fill('Food')
    await press(page, 'Save')
    await page.getByText('Food').waitFor()
    await page.locator('[aria-label="Rename collection Food"]:focus').waitFor()
    await press(page, 'Close')

    await swipeRow(await lookUp('食べる'), 120)
    await press(page, 'Add to a collection')
    await clickAtRest(page.getByRole('checkbox', { name: 'Food' }))
    // Checked and enabled again means that the choice has been taken in; closing earlier could cut
    // it short.
    await page.getByRole('checkbox', { name: 'Food', checked: true, disabled: false }).waitFor()
    await page.keyboard.press('Escape')
    await press(page, 'Back to the list')

    await press(page, 'Manage study collections')
    // Takes the N5 book out of the choice. With Food alone one word is left, which is why the next
    // labels count 1 and the feed must begin with 食べる.
    await clickAtRest(page.getByRole('checkbox', { name: /N5/ }))
    await page.getByRole('tab', { name: /^My wordbooks/ }).click()
    await page.getByRole('checkbox', { name: /Food/ }).click()
    await picture(page, 'vocabulary-collections')
    await press(page, 'Done · 1 word')
    await tab(page, 'New 1').waitFor()
    await feedBeginsWith('食べる')
  })
})

it('scrolls through 10,000 words and back without a gap or a jump, and keeps the place', async () => {
  ;({ page } = await newPhone(browser))
  await signIn(page, { history: { words: 10_000, days: 2 } })
  // A new device downloads every row of the account first.
  await tab(page, 'Vocabulary').click({ timeout: 240_000 })
  // Four digits in a row are needed, so this waits until the tab counts at least 1,000 words.
  await page.getByRole('tab', { name: /^Learning [\d]{4}/ }).click()
  await list('learning').getByTestId('vocabulary-row').first().waitFor()
  await picture(page, 'vocabulary-many-words')
  // Further than the words that are held at once.
  const { down, up } = await list('learning').evaluate(scrollThrough, 420)
  // No text may come twice on the way down, and the way up has to be its exact reverse; a gap or a
  // jump would break one of the two.
  expect(new Set(down).size).toBe(down.length)
  expect(up).toEqual(down.toReversed())

  const rows = list('learning').getByTestId('vocabulary-row')
  // Held by its text and not by its position, since the rows drawn around it change with
  // scrolling.
  const row = rows.filter({ hasText: (await rows.nth(15).textContent())! }).first()
  await row.evaluate((element) => element.scrollIntoView())
  await row.evaluate(standStill) // the rows around it are drawn anew
  const place = async () => (await row.boundingBox())?.y
  const before = await place()
  await page.getByRole('tab', { name: /^Mastered/ }).click()
  await press(page, 'Look up')
  await press(page, 'Back to the list')
  await page.getByRole('tab', { name: /^Learning/ }).click()
  // The same pixel is expected, after a visit to another tab and to the search.
  await expect.poll(place).toBe(before)
})

/** The words as they pass the top of the list, a few screens at a time, down and up again. */
async function scrollThrough(list: HTMLElement, count: number) {
  const scroller = [...list.querySelectorAll('div')].find(
    (each) => getComputedStyle(each).overflowY === 'auto',
  )!
  const rows = () => [...list.querySelectorAll<HTMLElement>('[data-testid="vocabulary-row"]')]
  const fromTop = (row: Element) =>
    row.getBoundingClientRect().top - scroller.getBoundingClientRect().top
  // Collects the texts of `count` rows, the starting row included. Each round takes up to 20 drawn
  // rows ahead and brings the last of them to the top. With 20 always at hand, 420 rows take 21
  // rounds: 1 + 20 × 20 = 401, then the last 19. The list must hold at least `count` rows, as the
  // loop ends only then.
  const pass = async (step: 1 | -1, start: HTMLElement) => {
    const passed = [start.textContent]
    for (let row = start; passed.length < count;) {
      const [place, all] = [fromTop(row), rows()]
      const index = all.indexOf(row)
      const ahead = (step === 1 ? all.slice(index + 1) : all.slice(0, index).reverse()).slice(
        0,
        Math.min(20, count - passed.length),
      )
      if (ahead.length > 0) {
        passed.push(...ahead.map(({ textContent }) => textContent))
        row = ahead.at(-1)!
        scroller.scrollTop += fromTop(row)
      }
      await new Promise(requestAnimationFrame)
      // After a frame the row must still be in the document, or the place in the list is lost. If
      // nothing was drawn ahead, the code did not scroll, so the row may not have moved by more
      // than 20 pixels either.
      if (!row.isConnected || (ahead.length === 0 && Math.abs(fromTop(row) - place) > 20))
        throw new Error(`Lost the place after ${passed.length} words, going ${step}.`)
      start = row
    }
    return { passed, last: start }
  }
  const down = await pass(1, rows()[0]!)
  // The way up starts at the row where the way down ended, so that row's text is in both lists and
  // they can be exact mirrors.
  return { down: down.passed, up: (await pass(-1, down.last)).passed }
}
