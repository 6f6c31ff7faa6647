import type { BrowserContext } from 'playwright-core'
import { inBrowser, quiet, SHOWN, signedInPhone, start, timeTap } from './chromium/learner.ts'

const ROUNDS = 3
const STEPS = ['feed start', 'opening the word list', 'marking a word'] as const
const action = (label: string) => `[data-testid="tab-page-home"] [aria-label="${label}"]${SHOWN}`

export default () =>
  inBrowser(async (browser) => {
    const phoneWith = async (words: number) => {
      const page = await signedInPhone(browser, words)
      await quiet(page)
      await page.close()
      return { context: page.context(), visits: [] as number[][] }
    }
    const [many, few] = [await phoneWith(10_000), await phoneWith(500)]
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const { context, visits } of [many, few]) visits.push(await visit(context))
    }
    return STEPS.map((name, step) => ({
      name: `${name} with 10,000 words`,
      unit: 'ms' as const,
      ours: Math.min(...many.visits.map((times) => times[step]!)),
      bare: Math.min(...few.visits.map((times) => times[step]!)),
      against: 'with 500',
      goal: '2 times',
    }))
  })

/** The time of each step. */
async function visit(context: BrowserContext): Promise<number[]> {
  const { page, ms: feedStart } = await start(context)
  await quiet(page)
  const marking = await timeTap(page, action('Know it'), action('Mastered'))
  await quiet(page)
  const list = await timeTap(page, 'role=tab[name="Vocabulary"]', '[data-testid="vocabulary-row"]')
  await page.close()
  return [feedStart, list, marking]
}
