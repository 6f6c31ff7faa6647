/*
 * Tries what a learner or a manager can do with a clip: save, tune, report, master, trim, revoke.
 * Each test opens a feed with an account of its own and acts by touch, mouse or button. Results
 * are checked on two sides: on the page, through the videos that play and the texts shown, and in
 * the services' rows, through uploaded. Since changes reach both only after a while, most checks
 * poll instead of looking once.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { readId } from '../local-services/api/ids.ts'
import { holdClip, playingVideos, shownClip, swipe, watchToEnd } from './feed.ts'
import { glimpse, newPhone, PHONES, picture, press, standStill, tab } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signInAs } from './signIn.ts'

const browser = await setUpBrowser()

/**
 * Returns only once a single video is playing, so that the tests can act on a clip at once.
 */
async function openFeed({ manager = false, dailyGoal = 10 } = {}) {
  const { rows, createAccount } = services.control
  const account = await createAccount({ wordbooks: ['N5'], manager })
  const [space] = rows.list(account.accountId, 'learning_spaces')
  // The whole row is put back with one field changed, so the other columns of the space keep their
  // values. It happens before the sign-in, so the app's first load already has the goal.
  rows.put(account.accountId, 'learning_spaces', { ...space!, daily_new_target: dailyGoal })
  const { page } = await newPhone(browser)
  await signInAs(page, account.emailAddress)
  await tab(page, 'Videos').click()
  await expect.poll(() => playingVideos(page)).toHaveLength(1)
  // Reads what has arrived at the services, which shows more than the page does: a change could be
  // on the screen without having been sent.
  const uploaded = (table: 'clip_saves' | 'clip_quality_reports' | 'manual_mastery') =>
    rows.list(account.accountId, table)
  return { page, uploaded }
}

const sheet = (page: Page) => page.getByRole('dialog', { name: 'More' })
/**
 * Elements inside an inert part are left out. Neighbouring slides of the pager can hold the same
 * test ids, and a locator that matches two would fail on a click.
 */
const shown = (page: Page, id: string) => page.locator(`[data-testid="${id}"]:not([inert] *)`)
/**
 * Without the exact match a name would also find longer ones that contain it.
 */
const button = (within: Locator, name: string) => within.getByRole('button', { name, exact: true })

async function openSheet(page: Page): Promise<void> {
  await holdClip(page)
  await sheet(page).waitFor()
}

/** An animation that is on the screen, and draws one picture after another. */
async function expectToPlay(page: Page, id: string, start: () => Promise<void>): Promise<void> {
  const frames = page.waitForFunction((testId) => {
    const seen: Set<string> = ((window as { seen?: Set<string> }).seen ??= new Set())
    const canvas = document.querySelector<HTMLCanvasElement>(`[data-testid="${testId}"] canvas`)
    // Equal pictures have equal data URLs, so a canvas that stands still adds one entry however
    // often it is read.
    if (canvas) seen.add(canvas.toDataURL())
    return seen.size > 2
  }, id)
  // The watch begins together with the action, as a short animation could be over by the time the
  // action has returned.
  await Promise.all([frames, start()])
}

it('a learner saves a clip, tunes it, reports it, and marks a word as known', async () => {
  const { page, uploaded } = await openFeed()
  await openSheet(page)
  // The clip pauses behind the open sheet.
  await expect.poll(() => playingVideos(page)).toEqual([])
  await expectToPlay(page, 'clip-save-artwork', () => press(page, 'Save'))
  await expect.poll(() => uploaded('clip_saves')).toHaveLength(1)
  await press(page, 'Speed 1.5×')
  await press(page, 'Subtitles No subtitles')
  await picture(page, 'clip-sheet')
  // The entries for managers must be missing, as this account was created without that role.
  expect(
    await sheet(page)
      .getByText(/Open reports|Adjust the clip/)
      .count(),
  ).toBe(0)

  // A tap near the top edge, above the sheet, closes it.
  await page.touchscreen.tap(200, 30)
  await sheet(page).waitFor({ state: 'detached' })
  // Paused videos give an empty array, which flatMap drops. With one paused and one playing at 1.5
  // the result is [1.5], so the check also proves that just one plays.
  const rates = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('video')].flatMap((v) => (v.paused ? [] : v.playbackRate)),
    )
  await expect.poll(rates).toEqual([1.5])

  await openSheet(page)
  await press(page, 'Report a problem')
  const thanks = 'Thanks. We’ve removed this clip for you.'
  await glimpse(page, thanks, () => press(page, 'Hard to hear'))
  await picture(page, 'clip-reported')
  await sheet(page).waitFor({ state: 'detached' })
  // The report must name the clip that was saved before. This ties both rows to the one on the
  // screen.
  await expect
    .poll(() => uploaded('clip_quality_reports'))
    .toMatchObject([{ reason: 'unclear', clip_id: uploaded('clip_saves')[0]!.clip_id }])

  // The reported clip has gone, and another has to play by itself before the next step.
  await expect.poll(() => playingVideos(page)).toHaveLength(1)
  await expectToPlay(page, 'clip-mastery-artwork', () => button(shownClip(page), 'Know it').click())
  await expect.poll(() => uploaded('manual_mastery')).toMatchObject([{ mastered: 1 }])
  await picture(page, 'clip-mastered')
})

it('a learner hears no clip while away, turns a word’s card over, and changes the day’s plan', async () => {
  const { page } = await openFeed()
  await tab(page, 'Me').click()
  await expect.poll(() => playingVideos(page)).toEqual([])
  await tab(page, 'Videos').click()
  // Begins with visible, so that the event alone is seen to stop nothing; then away, and back
  // again.
  for (const hidden of [false, true, false]) {
    await page.evaluate((isHidden) => {
      // Properties set on the document itself hide the browser's own getters. They must be
      // configurable, or the next round could not define them again.
      const states = { hidden: isHidden, visibilityState: isHidden ? 'hidden' : 'visible' }
      for (const [name, value] of Object.entries(states))
        Object.defineProperty(document, name, { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, hidden)
    // An empty array matches only an empty array, so while hidden not even one video may play.
    await expect.poll(() => playingVideos(page)).toMatchObject(hidden ? [] : [{ shown: true }])
  }

  // To the side lies the word's card, which has a front and a back.
  await swipe(page, { x: 250 })
  await shown(page, 'word-card-flip-to-back').click()
  await shown(page, 'word-card-senses').waitFor()
  await shown(page, 'feed-task-capsule').click()
  await press(page, 'Increase daily goal')
  // One press adds five: the plan starts at 10 words and shows 15.
  await page.getByTestId('feed-goal-value').getByText('15 words').waitFor()
  await picture(page, 'day-plan')
  await page.keyboard.press('Escape')
  // After the sheet is closed the capsule in the feed must show the new goal too, not just the
  // sheet where it was changed.
  await expect.poll(() => shown(page, 'feed-task-capsule').ariaSnapshot()).toContain('15 words')
  await picture(page, 'word-card-back')
})

it('the word that meets the goal brings confetti', async () => {
  // With a goal of one word, the first clip watched to its end already meets it.
  const { page } = await openFeed({ dailyGoal: 1 })
  await watchToEnd(page)
  await expectToPlay(page, 'progress-goal-reward', async () => {
    // The finger stays down after the swipe; the function returned lifts it later.
    const lift = await swipe(page, { y: -300, release: false })
    // The streak's sheet would end the confetti. It waits for as long as a finger holds the pager, so
    // the next one comes at once.
    await Promise.all([lift(), swipe(page, { y: -60, release: false })])
  })
  await shown(page, 'feed-task-capsule').getByText('Goal met').waitFor()
  await picture(page, 'goal-confetti')
})

it('a manager trims a clip, revokes it and releases it, and sees it go when it is withdrawn', async () => {
  const { page } = await openFeed({ manager: true })
  await openSheet(page)
  // Read from the sheet while it is open, as the withdrawal at the end needs to know which clip
  // was on the screen.
  const clipId = readId('clp_', await sheet(page).getByText(/^clp_/).innerText())
  await press(page, 'Adjust the clip')

  const editor = page.getByTestId('playback-window-editor')
  await editor.waitFor()
  await expect.poll(() => playingVideos(page)).toHaveLength(1)
  const handle = editor.getByTestId('playback-window-right-handle')
  // A fixed point in the upper left part of the clip. Each press there switches between playing
  // and paused.
  const pressClip = () => shownClip(page).click({ position: { x: 60, y: 250 } })
  // The timeline runs with the clip, and while the handle is held near the edge of the window.
  const isFarFromEdge = async () => (await handle.boundingBox())!.x < PHONES.large.width - 110
  // The clip can run on between the measurement and the pause, so the distance is checked again
  // once everything stands still. If the handle has come too near the edge, the clip is started
  // again and the next chance is awaited. The first pass skips that press, as the clip is playing
  // already.
  for (let isPaused = false; !isPaused || !(await isFarFromEdge()); isPaused = true) {
    if (isPaused) await pressClip()
    // Polls every 20 ms, since the handle moves with the clip and a slower look could miss the
    // moment.
    await expect.poll(isFarFromEdge, { interval: 20 }).toBe(true)
    await pressClip()
    await expect.poll(() => playingVideos(page)).toEqual([])
    await handle.evaluate(standStill)
  }
  // Measured only after the handle has come to rest, as all positions below count from here.
  const { x, y } = (await handle.boundingBox())!
  // Grabs the handle 10 pixels right of its left side and lets go 30 pixels left of it. The
  // pointer thus travels 40 pixels, and the handle should end at x - 40.
  await page.mouse.move(x + 10, y + 20)
  await page.mouse.down()
  // In eight steps, so that the page sees a drag and not one jump.
  await page.mouse.move(x - 30, y + 20, { steps: 8 })
  await picture(page, 'clip-editor')
  // The handle has followed the whole way, and the pager around it not at all.
  await expect.poll(async () => (await handle.boundingBox())!.x).toBeCloseTo(x - 40, 0)
  // Had the pager taken the drag for a swipe, the editor would have moved with it.
  expect((await editor.boundingBox())!.x).toBe(0)
  await page.mouse.up()
  await button(editor, 'Save').click()
  await editor.getByText('Trim saved').waitFor()
  await button(editor, 'Close').click()
  await editor.waitFor({ state: 'detached' })

  await openSheet(page)
  await press(page, 'Revoke this clip')
  await press(page, 'Picture problem')
  await press(page, 'Release this clip')
  // The offer to revoke is back, which shows that the release went through.
  await button(sheet(page), 'Revoke this clip').waitFor()

  // Withdrawn from the side of the services, with no action on the page: the app has to learn of
  // it and stop the clip by itself.
  services.control.withdrawClip(clipId)
  await page.getByText('Video currently unavailable').waitFor()
  await expect.poll(() => playingVideos(page)).toEqual([])
})
