import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import type { TestAccount } from '../../local-services/control.ts'
import { nextRow, playingVideos, shownClip, startReview, swipe } from '../feed.ts'
import { newPhone, picture, press, tab, visit } from '../learner.ts'
import { startLesson } from '../lesson.ts'
import { services } from '../services.ts'
import { setUpBrowser } from '../setUpBrowser.ts'
import { signInAs } from '../signIn.ts'

const { control } = services
const KANA = 'mivelo:alphabet:hiragana:row:a'
const WORDS = 12

const browser = await setUpBrowser()

const plays = (page: Page) =>
  expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])
const text = (page: Page) => shownClip(page).getByTestId('clip-subtitles').innerText()

let swipes = 0
/** Swipes to another clip, and tells its text. */
async function turn(page: Page, way: { x?: number; y?: number }): Promise<string> {
  const before = await text(page)
  await nextRow(page, () => {
    swipes += 1
    return swipe(page, way)
  })
  await expect.poll(() => text(page)).not.toBe(before)
  await plays(page)
  return text(page)
}

async function signedIn(): Promise<{ page: Page; account: TestAccount }> {
  const account = await control.createAccount({ history: { words: 3, days: 1 } })
  const [space] = control.rows.list(account.accountId, 'learning_spaces')
  control.rows.put(account.accountId, 'learning_spaces', { ...space!, daily_new_target: WORDS })
  const { page } = await newPhone(browser)
  await signInAs(page, account.emailAddress)
  return { page, account }
}

/** Runs in the page: the sizes of a notice's text and of the box that was measured for its one line. */
function measureNotice(label: string) {
  const box = document.querySelector(`[aria-label="${label}"]`)
  const text = box && document.createTreeWalker(box, NodeFilter.SHOW_TEXT).nextNode()
  if (!text) return undefined
  const drawn = document.createRange()
  drawn.selectNodeContents(text)
  const sizeOf = ({ width, height }: DOMRect) => ({ width, height })
  return { box: sizeOf(box.getBoundingClientRect()), drawn: sizeOf(drawn.getBoundingClientRect()) }
}

it('a learner hears of a failed lesson, and swipes through the day', async () => {
  const { page } = await signedIn()
  control.plan({ path: '/course/builds/*', status: 404, times: 9 })
  // It stays for two seconds.
  const [notice] = await Promise.all([
    page.waitForFunction(measureNotice, 'The lesson was interrupted'),
    startLesson(page, KANA),
  ])
  const { box, drawn } = (await notice.jsonValue())!
  await picture(page, 'phone-notice')
  expect(Math.abs(drawn.width - box.width)).toBeLessThan(4)
  expect(drawn.height).toBeLessThan(1.5 * box.height)

  await tab(page, 'Videos').click()
  await plays(page)
  const seen = [await text(page)]
  for (let turned = 0; turned < 10; turned += 1) {
    // Every other one slants, as a thumb does.
    seen.push(await turn(page, { y: -400, x: turned % 2 ? 250 : 0 }))
  }
  expect(new Set(seen).size).toBe(11)
  // A learner this fast may have to wait for the next words once, and swipe again.
  expect(swipes).toBeLessThan(15)
  for (const earlier of [9, 8, 7]) expect(await turn(page, { y: 400 })).toBe(seen[earlier])
  await picture(page, 'phone-feed')
  await turn(page, { x: -300, y: -150 })
  expect(await turn(page, { x: 300 })).toBe(seen[7])
})

it('a learner reviews a word by touch, and signs out before the next one', async () => {
  const { page, account } = await signedIn()
  await tab(page, 'Videos').click()
  await plays(page)
  await startReview(page, { words: 3 })
  const button = (name: string) => shownClip(page).getByRole('button', { name, exact: true })
  await button('I know it').tap()
  await button('Next').waitFor()
  await plays(page)
  await picture(page, 'phone-review')
  await swipe(page, { y: -300 })
  await button('I know it').waitFor()
  await expect
    .poll(() => control.learningEvents(account.accountId).map(({ fact }) => fact))
    .toContain('recall_pass')

  await visit(page, '/account-management')
  await press(page, 'Sign out')
  await page.getByTestId('feed-pager').waitFor()
  await plays(page)
})
