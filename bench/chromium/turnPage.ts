import type { Page } from 'playwright-core'
import { shownClip, swipe } from '../../e2e/feed.ts'

export const NEXT_WORD = { y: -400 }
export const NEXT_CLIP = { x: -280 }

const TRIES = 20

/**
 * Swipes to another clip and waits for the pager to rest. A swipe that leads nowhere would cost
 * nothing, so it doesn't count: where a word has no further clip yet, the next word is taken.
 */
export async function turnPage(page: Page, wanted: typeof NEXT_WORD | typeof NEXT_CLIP) {
  const before = await shownClip(page).elementHandle()
  try {
    for (let tries = 0; tries < TRIES; tries += 1) {
      await swipe(page, tries === 0 ? wanted : NEXT_WORD)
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
