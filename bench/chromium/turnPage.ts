import type { Page } from 'playwright-core'
import { swipe } from '../../e2e/feed.ts'
import { SHOWN } from './learner.ts'

export const NEXT_WORD = { y: -400 }
export const NEXT_CLIP = { x: -280 }

const STAGE = `[data-testid="clip-stage"]${SHOWN}`
const NEXT_DOT = `${STAGE} [data-testid="scaling-dots-window"] [aria-selected="true"] + *`
const TRIES = 10

/**
 * Swipes to another clip and waits for the pager to rest. A swipe that leads nowhere would cost
 * nothing, so it doesn't count: it is made again, for the next words may still be on their way.
 */
export async function turnPage(page: Page, move: typeof NEXT_WORD | typeof NEXT_CLIP) {
  if (move === NEXT_CLIP) await page.locator(NEXT_DOT).waitFor({ state: 'attached' })
  const before = await page.locator(STAGE).elementHandle()
  try {
    for (let tries = 0; tries < TRIES; tries += 1) {
      await swipe(page, move)
      const isLeft = await before.evaluate(async (stage) => {
        const slides = document.getAnimations().filter((each) => each.constructor === Animation)
        await Promise.allSettled(slides.map(({ finished }) => finished))
        return !stage.isConnected || !!stage.closest('[inert]')
      })
      if (isLeft) return
    }
    throw new Error('The feed leads no further.')
  } finally {
    await before.dispose() // a handle would keep the page that was left alive
  }
}
