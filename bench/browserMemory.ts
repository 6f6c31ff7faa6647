import type { Page } from 'playwright-core'
import { inBrowser, quiet, signedInPhone } from './chromium/learner.ts'
import { footprint } from './chromium/probes.ts'
import { NEXT_CLIP, NEXT_WORD, turnPage } from './chromium/turnPage.ts'

const UNITS = { heap: 'MB', nodes: 'nodes', videos: 'videos' } as const
/** Each word's clips come in a row: on to the next word, and then twice to the side. */
const SWIPES = [NEXT_WORD, NEXT_CLIP, NEXT_CLIP]
/** How much is around the learner differs from page to page, so the last few are averaged. */
const WEIGHED_PAGES = 6

export default () =>
  inBrowser(async (browser) => {
    const page = await signedInPhone(browser)
    const early = await footprintsAfter(page, 30)
    const late = await footprintsAfter(page, 270)
    return (['heap', 'nodes', 'videos'] as const).map((what) => ({
      name: `${what} after 300 swipes`,
      unit: UNITS[what],
      ours: mean(late.map((each) => each[what])),
      bare: mean(early.map((each) => each[what])),
      against: 'after 30',
      goal: '1.2 times',
    }))
  })

async function footprintsAfter(page: Page, swipes: number) {
  const footprints = []
  for (let count = 0; count < swipes; count += 1) {
    await turnPage(page, SWIPES[count % SWIPES.length]!)
    if (count < swipes - WEIGHED_PAGES) continue
    await quiet(page)
    footprints.push(await footprint(page))
  }
  return footprints
}

const mean = (values: number[]) => values.reduce((sum, value) => sum + value) / values.length
