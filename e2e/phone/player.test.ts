import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { loadContent } from '../../local-services/content/loadContent.ts'
import { playingVideos, shownClip, swipe } from '../feed.ts'
import { newPhone, picture } from '../learner.ts'
import { services } from '../services.ts'
import { setUpBrowser } from '../setUpBrowser.ts'

const browser = await setUpBrowser()
const WINDOW = { startMs: 400, endMs: 2000 }

const plays = (page: Page) =>
  expect.poll(() => playingVideos(page)).toEqual([{ shown: true, muted: false }])

/**
 * The last and the first time of the shown clip around each of its next loops, and how long its last
 * two frames took: by so much a busy machine may miss the border. All in milliseconds.
 */
const watchLoops = (page: Page, count: number) =>
  shownClip(page)
    .locator('video')
    .evaluate(async (video: HTMLVideoElement, wanted) => {
      const loops: { endMs: number; startMs: number; lagMs: number }[] = []
      const look = () => ({ clipMs: video.currentTime * 1000, at: performance.now() })
      let [before, last] = [look(), look()]
      while (loops.length < wanted) {
        await new Promise(requestAnimationFrame)
        const now = look()
        if (now.clipMs < last.clipMs)
          loops.push({ endMs: last.clipMs, startMs: now.clipMs, lagMs: now.at - before.at })
        ;[before, last] = [last, now]
      }
      return loops
    }, count)

/** Android hands a touch on to what scrolls only through views whose own bounds it lies in. */
const liesWithinParents = (page: Page) =>
  shownClip(page).evaluate((stage) => {
    const boxOf = (view: Element) => view.getBoundingClientRect()
    const { left, top, width, height } = boxOf(stage)
    const [x, y] = [left + width / 2, top + height / 2]
    const holdsTouch = (view: Element | null): boolean => {
      if (!view) return true
      const { left, right, top, bottom } = boxOf(view)
      const isInside = left <= x && x <= right && top <= y && y <= bottom
      const isLaidOut = getComputedStyle(view).display !== 'contents'
      return (isInside || !isLaidOut) && holdsTouch(view.parentElement)
    }
    return holdsTouch(stage)
  })

it('loops the window of a clip, follows the finger, and pauses for a tap', async () => {
  for (const { id, media } of loadContent().clips)
    services.control.addClip({ id, mediaDigest: media.digest, ...WINDOW })
  const { page } = await newPhone(browser)
  await plays(page)
  for (const { startMs, endMs, lagMs } of await watchLoops(page, 3)) {
    expect(Math.abs(endMs - WINDOW.endMs)).toBeLessThan(65 + lagMs)
    expect(Math.abs(startMs - WINDOW.startMs)).toBeLessThan(65 + lagMs)
  }

  const lift = await swipe(page, { y: -400, release: false })
  await expect.poll(async () => (await shownClip(page).boundingBox())!.y).toBeCloseTo(-390, -1)
  const before = await shownClip(page).innerText()
  await lift()
  await expect.poll(() => shownClip(page).innerText()).not.toBe(before)
  await plays(page)
  await expect.poll(() => liesWithinParents(page)).toBe(true)

  const surface = shownClip(page).getByTestId('clip-video-press')
  await surface.tap()
  await expect.poll(() => playingVideos(page)).toEqual([])
  await surface.tap()
  await plays(page)
})

it('offers a clip again whose download has failed', async () => {
  services.control.plan({ path: '/v1/media/*', status: 503, times: 1000 })
  const { page } = await newPhone(browser)
  const retry = page.getByRole('button', { name: 'Retry video' })
  await retry.waitFor()
  await picture(page, 'phone-failure')
  services.control.clearPlans()
  await retry.dispatchEvent('click')
  await plays(page)
})
