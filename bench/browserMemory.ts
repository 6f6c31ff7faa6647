import type { Page } from 'playwright-core'
import { shownClip, swipe } from '../e2e/feed.ts'
import { inBrowser, quiet, signedInPhone } from './chromium/learner.ts'
import { footprint } from './chromium/probes.ts'

const UNITS = { heap: 'MB', nodes: 'nodes', videos: 'videos' } as const
/** Each word's clips come in a row: on to the next word, and then twice to the side. */
const SWIPES = [{ y: -400 }, { x: -280 }, { x: -280 }]

export default () =>
  inBrowser(async (browser) => {
    const page = await signedInPhone(browser)
    const early = await footprintAfter(page, 30)
    const late = await footprintAfter(page, 270)
    return (['heap', 'nodes', 'videos'] as const).map((what) => ({
      name: `${what} after 300 swipes`,
      unit: UNITS[what],
      ours: late[what],
      bare: early[what],
      against: 'after 30',
      goal: '1.2 times',
    }))
  })

async function footprintAfter(page: Page, swipes: number) {
  for (let count = 0; count < swipes; count += 1) {
    await swipe(page, SWIPES[count % SWIPES.length]!)
    await page.waitForFunction(
      () => !document.getAnimations().some((each) => each.constructor === Animation),
    )
  }
  await shownClip(page).waitFor() // a feed that has ended or failed would weigh nothing
  await quiet(page)
  return footprint(page)
}
