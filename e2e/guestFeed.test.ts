/*
 * Drives the feed of a guest by touch, mouse, wheel and keys, and checks which clip is shown,
 * which videos run and what was asked of the service. Each test opens its own context through
 * `openFeed`, which records the feed requests and takes the expected words from the first answer.
 * The `sees` it returns is the wait between two moves: it holds until the wanted clip has come to
 * rest and plays alone.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { holdClip, playingVideos, shownClip, swipe } from './feed.ts'
import { openApp, PHONES, picture, press, tab } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signInSheet } from './signIn.ts'

const browser = await setUpBrowser()

type Read = { token?: string; targetId?: string; after?: string }
/** The place of 好き in the feed. */
const MANY_CLIPS = 4
/**
 * Compared with `toEqual`, so it also demands that no second video runs.
 */
const HEARD = [{ shown: true, muted: false }]

async function openFeed({ viewport = PHONES.small as object, script = () => {} } = {}) {
  const context = await browser.newContext({
    viewport: { ...PHONES.small, ...viewport },
    locale: 'en-US',
    ignoreHTTPSErrors: true,
    hasTouch: true,
  })
  // Runs before the page's own scripts on every load, which lets `refuseSound` replace `play`
  // before the application calls it.
  await context.addInitScript(script)
  const reads: Read[] = []
  const words: { targetId: string; writtenForm: string }[] = []
  context.on('response', async (response) => {
    const request = response.request()
    if (!request.url().includes('/v1/guest/feed/')) return
    // Noted before anything is awaited, so the check for the first answer below can't be true for
    // two responses.
    reads.push({ ...request.postDataJSON(), token: request.headers().authorization })
    // Only the first answer: the body of a later one may be gone with its page before it is read.
    if (reads.length === 1) words.push(...(await response.json()).rows)
  })
  const page = await openApp(context)
  await expect.poll(() => words.length).toBeGreaterThan(0)
  await page.getByTestId('startup-artwork').waitFor({ state: 'detached' })

  /** Waits until this clip of this word, both counted from 0, is the one that plays. */
  const sees = async (word: number, clip = 0) => {
    const stage = shownClip(page)
    await stage.getByText(words[word]!.writtenForm, { exact: true }).first().waitFor()
    if (clip > 0)
      await stage.locator(`[data-testid="scaling-dot-${clip}"][aria-selected="true"]`).waitFor()
    await stage.getByRole('button', { name: 'Pause video', disabled: false }).waitFor()
    // Exactly one video may run, on the shown page. Whether it is muted is left open, so this
    // holds for a silent start too.
    await expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])
  }
  return { page, reads, words, sees }
}

/**
 * 0 when the clip is at rest, and negative while a finger drags it upwards.
 */
const topOf = async (page: Page) => (await shownClip(page).boundingBox())!.y

it('a guest swipes, pauses, and comes back to where they left', async () => {
  const { page, reads, words, sees } = await openFeed()
  await sees(0)
  // The first read names no word, as none is known yet; then come the clips of the word shown and
  // of the one after it.
  await expect
    .poll(() => reads.map(({ targetId }) => targetId))
    .toEqual([undefined, words[0]!.targetId, words[1]!.targetId])
  await picture(page, 'guest-feed')

  const lift = await swipe(page, { y: -250, release: false })
  // A precision of -2 allows a difference of less than 50 pixels, so anything between -300 and
  // -200 passes while the finger still holds the page.
  await expect.poll(() => topOf(page)).toBeCloseTo(-250, -2)
  await lift()
  await sees(1)
  await swipe(page, { x: -200 })
  await sees(1, 1)

  await page.getByRole('button', { name: 'Pause video' }).tap()
  await expect.poll(() => playingVideos(page)).toEqual([])
  await page.getByRole('button', { name: 'Play video' }).tap()
  await expect.poll(() => playingVideos(page)).toEqual(HEARD)
  await holdClip(page)
  await expect.poll(() => playingVideos(page)).toEqual([])
  await page.keyboard.press('Escape')
  await sees(1, 1)
  await tab(page, 'Me').click()
  await expect.poll(() => playingVideos(page)).toEqual([])

  await page.reload()
  await sees(1, 1)
  // Reads from before and after the reload carry one token, so the guest stayed the same.
  expect(new Set(reads.map(({ token }) => token)).size).toBe(1)
})

it("reads a word's further clips at the fourth of six", async () => {
  const { page, reads, sees } = await openFeed()
  const furtherReads = () => reads.filter(({ after }) => after)
  await sees(0)
  for (let word = 1; word <= MANY_CLIPS; word += 1) {
    await page.keyboard.press('ArrowDown')
    await sees(word)
  }
  // Clips count from 0, so these are the second and third, which must not cause a read yet. Dot 3
  // is the fourth clip, and dot 6 the seventh, which exists only once the further clips have
  // arrived.
  for (const clip of [1, 2]) {
    await page.keyboard.press('ArrowRight')
    await sees(MANY_CLIPS, clip)
  }
  expect(furtherReads()).toEqual([])
  await shownClip(page).getByTestId('scaling-dot-3').click()
  await sees(MANY_CLIPS, 3)
  await shownClip(page).getByTestId('scaling-dot-6').waitFor({ state: 'attached' })
  await expect.poll(furtherReads).toHaveLength(1)
})

it('pages by mouse, wheel and keys in a wide window, up to the sign-in page', async () => {
  const { page, words, sees } = await openFeed({ viewport: { width: 1280, height: 800 } })
  await sees(0)
  // The column is centred: (1280 - 430) / 2 = 425.
  expect(await shownClip(page).boundingBox()).toMatchObject({ x: 425, width: 430 })
  await picture(page, 'guest-feed-wide')

  await page.mouse.move(640, 480)
  await page.mouse.down()
  await page.mouse.move(640, 180, { steps: 5 })
  await page.mouse.up()
  await sees(1)
  await page.mouse.wheel(0, 120)
  await sees(2)
  await page.keyboard.press('ArrowRight')
  await sees(2, 1)
  for (let word = 3; word < words.length; word += 1) {
    await page.keyboard.press('ArrowDown')
    await sees(word)
  }
  // Three words, each with its clip and at most two beside it, and the sign-in page.
  expect(await page.locator('video').count()).toBeLessThanOrEqual(6)

  await page.keyboard.press('ArrowDown')
  await signInSheet(page).waitFor()
  await expect.poll(() => playingVideos(page)).toEqual([])
  await press(page, 'Close')
  await sees(words.length - 1)
  await expect.poll(() => topOf(page)).toBe(0)
})

/** Runs in the page: a browser that allows no sound before the first press. */
function refuseSound() {
  let isPressed = false
  // In the capture phase, so the press already counts when a handler of the application calls
  // `play` in answer to it.
  addEventListener('pointerdown', () => (isPressed = true), { capture: true })
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = function () {
    if (this.muted || isPressed) return play.call(this)
    return Promise.reject(new DOMException('', 'NotAllowedError'))
  }
}

it('loops without sound until the first press, and offers a failed video again', async () => {
  // Far more failures than the page should use up, so that the media keep failing until the plans
  // are cleared.
  services.control.plan({ path: '/v1/media/*', status: 503, times: 1000 })
  const { page, sees } = await openFeed({ script: refuseSound })
  const retry = page.getByRole('button', { name: 'Retry video' })
  await retry.waitFor()
  await picture(page, 'guest-feed-failed')
  services.control.clearPlans()
  // A bare click event brings no `pointerdown`, so sound stays refused and the video has to start
  // muted.
  await retry.dispatchEvent('click')
  await sees(0)

  // Jumping back to the start fires `seeked`, so this waits until the clip has gone round once.
  await shownClip(page)
    .locator('video')
    .evaluate((video) => new Promise((wrapped) => video.addEventListener('seeked', wrapped)))
  await expect.poll(() => playingVideos(page)).toEqual([{ shown: true, muted: true }])
  // A real click, and with it the first press: the running clip must now be heard.
  await tab(page, 'Videos').click()
  await expect.poll(() => playingVideos(page)).toEqual(HEARD)
})
