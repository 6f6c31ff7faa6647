import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { playingVideos, swipe } from './feed.ts'
import { newPhone } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'

const browser = await setUpBrowser()

async function open(component: string): Promise<Page> {
  const { page } = await newPhone(browser, { path: `/gallery?component=${component}` })
  await expect.poll(() => playingVideos(page)).toEqual([{ shown: true, muted: true }])
  return page
}

it('a finger keeps its hold on the launch deck while the cards change places', async () => {
  const page = await open('MagicOnboardingLaunch')
  const word = () => page.getByTestId('launch-active-word').textContent()
  await page.getByTestId('launch-sound-toggle').tap() // also ends its own advance
  await page
    .getByTestId('launch-flip-card')
    .evaluate((card) => card.scrollIntoView({ block: 'center' }))
  const first = await word()

  await swipe(page, { y: -120 })
  await expect.poll(word).not.toBe(first)
  await expect.poll(() => playingVideos(page)).toEqual([{ shown: true, muted: false }])
  await swipe(page, { y: 120, flick: true })
  await page.getByTestId('launch-sound-toggle').tap() // not lost on the flick before it
  await expect.poll(word).toBe(first)
  await expect.poll(() => playingVideos(page)).toEqual([{ shown: true, muted: true }])
})

it('a card of the plan is thrown by a finger, and the page stays where it is', async () => {
  const page = await open('MagicBlueprintRedesignScreen')
  const plan = page.getByTestId('blueprint-redesign-cinema-pass').first()
  const before = await plan.boundingBox()

  await swipe(page, { x: 200, y: -80 })
  await plan.getByTestId('blueprint-deck-card-top-t1_p2').waitFor()
  expect(await plan.boundingBox()).toEqual(before)
})
