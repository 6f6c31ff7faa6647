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
const word = (page: Page) => shownClip(page).getByTestId('clip-subtitles').innerText()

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

it('loops the window of a clip, and follows the finger to others', async () => {
  for (const { id, media } of loadContent().clips)
    services.control.addClip({ id, mediaDigest: media.digest, ...WINDOW })
  const { page } = await newPhone(browser)
  await plays(page)
  for (const { startMs, endMs } of await watchLoops(page, 3)) {
    expect(Math.abs(endMs - WINDOW.endMs)).toBeLessThan(100)
    expect(Math.abs(startMs - WINDOW.startMs)).toBeLessThan(100)
  }

  const words = [await word(page)]
  const isAt = (y: number) =>
    expect.poll(async () => (await shownClip(page).boundingBox())!.y).toBeCloseTo(y, -1)
  for (let turned = 0; turned < 3; turned += 1) {
    await isAt(0) // a finger that stops the slide would take the rest of it along
    const lift = await swipe(page, { y: -400, release: false })
    await isAt(-390)
    await lift()
    await expect.poll(() => word(page)).not.toBe(words.at(-1))
    await plays(page)
    words.push(await word(page))
  }
  await picture(page, 'phone-player')
  await swipe(page, { y: 400 })
  await expect.poll(() => word(page)).toBe(words.at(-2))
  await plays(page)
})

it('offers a clip again whose download has failed', async () => {
  services.control.plan({ path: '/v1/media/*', status: 503, times: 1000 })
  const { page } = await newPhone(browser)
  const retry = page.getByRole('button', { name: 'Retry video' })
  await retry.waitFor()
  services.control.clearPlans()
  await retry.dispatchEvent('click')
  await plays(page)
})
