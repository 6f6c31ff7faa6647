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

/** The last and the first time that the shown clip draws around each of its next loops, in milliseconds. */
const watchLoops = (page: Page, count: number) =>
  shownClip(page)
    .locator('video')
    .evaluate(async (video: HTMLVideoElement, wanted) => {
      const loops: { endMs: number; startMs: number }[] = []
      for (let before = 0; loops.length < wanted; before = video.currentTime * 1000) {
        await new Promise(requestAnimationFrame)
        const now = video.currentTime * 1000
        if (now < before) loops.push({ endMs: before, startMs: now })
      }
      return loops
    }, count)

it('loops the window of a clip, follows the finger, and pauses for a tap', async () => {
  for (const { id, media } of loadContent().clips)
    services.control.addClip({ id, mediaDigest: media.digest, ...WINDOW })
  const { page } = await newPhone(browser)
  await plays(page)
  for (const { startMs, endMs } of await watchLoops(page, 3)) {
    expect(Math.abs(endMs - WINDOW.endMs)).toBeLessThan(100)
    expect(Math.abs(startMs - WINDOW.startMs)).toBeLessThan(100)
  }

  const lift = await swipe(page, { y: -400, release: false })
  await expect.poll(async () => (await shownClip(page).boundingBox())!.y).toBeCloseTo(-390, -1)
  const before = await shownClip(page).innerText()
  await lift()
  await expect.poll(() => shownClip(page).innerText()).not.toBe(before)
  await plays(page)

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
