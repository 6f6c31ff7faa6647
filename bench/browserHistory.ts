import type { BrowserContext, Page } from 'playwright-core'
import { press } from '../e2e/learner.ts'
import { inBrowser, quiet, SHOWN, signedInPhone, start, timeTap } from './chromium/learner.ts'
import { NEXT_WORD, turnPage } from './chromium/turnPage.ts'
import type { BenchRow } from './compare.ts'

const ROUNDS = 3
const STEPS = {
  feedStart: { name: 'feed start', goal: '2 times' },
  restart: { name: 'feed start from the stored page', goal: '2 times' },
  list: { name: 'opening the word list', goal: '2 times' },
  firstMark: { name: 'marking a word right after the start', goal: '2 times' },
  laterMark: { name: 'marking it again once that has settled', goal: '2 times' },
  typing: { name: 'slowest key in the search to its letter', goal: '100 ms' },
}
type Step = keyof typeof STEPS
type Visit = Record<Step, number>

/** Every made-up word is found by it, so the list is as long as it gets. */
const SEARCH = 'made-up'
/** A quick typist, and one whose next key comes just as the search of the own words has begun. */
const KEY_PAUSES_MS = [320, 100]

/** Drawn together with the list's rows. The list of new words, which is in front, has none here. */
const COUNTED_LIST = '[role="tab"][aria-label^="Mastered "]:not([aria-label$="…"])'

/**
 * Requests whose size depends on the words and clips that they bring, not on the learner's history.
 */
const OWN_REQUESTS = /learning-feed\/pages|learning-events|feed\/horizontal|\/media\//
const WATCHED_WORDS = 3
const WATCH_MS = 4000

const action = (label: string) => `[data-testid="tab-page-home"] [aria-label="${label}"]${SHOWN}`

export default () =>
  inBrowser(async (browser) => {
    const phoneWith = async (words: number) => {
      const page = await signedInPhone(browser, words)
      await markWord(page)
      await page.close()
      return { context: page.context(), visits: [] as Visit[] }
    }
    const [many, few] = [await phoneWith(10_000), await phoneWith(500)]
    const fetched = await fetchedForAWord(many.context) // first, before the day's words run out
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const { context, visits } of [many, few]) visits.push(await visit(context))
    }
    const fastest = (visits: Visit[], step: string) =>
      Math.min(...visits.map((times) => times[step as Step]))
    const rows = Object.entries(STEPS).map(([step, { name, goal }]): BenchRow => ({
      name: `${name} with 10,000 words`,
      unit: 'ms',
      ours: fastest(many.visits, step),
      bare: fastest(few.visits, step),
      against: 'with 500',
      goal,
    }))
    rows.push({
      name: "what a watched word fetches beside the feed's own pages and its event, with 10,000 words",
      unit: 'kB',
      ours: fetched,
      goal: '100 kB',
    })
    return rows
  })

/** The bytes that other requests fetch for each watched word, once the start has come to rest. */
async function fetchedForAWord(context: BrowserContext): Promise<number> {
  const { page } = await start(context)
  // The last thing that a start fetches. On a quick machine it may have come already.
  const vocabulary = page.waitForResponse(/\/study\b/, { timeout: 20_000 }).catch(() => null)
  const watchWord = async () => {
    await page.waitForTimeout(WATCH_MS)
    await turnPage(page, NEXT_WORD)
  }
  await watchWord()
  await vocabulary
  await networkRests(page)
  const sizes: Promise<number>[] = []
  page.on('response', (response) => {
    const { pathname } = new URL(response.url())
    if (!pathname.startsWith('/v1/') || OWN_REQUESTS.test(pathname)) return
    sizes.push(
      response.body().then(
        ({ length }) => length,
        () => 0, // a 304 has none
      ),
    )
  })
  for (let watched = 0; watched < WATCHED_WORDS; watched += 1) await watchWord()
  await networkRests(page)
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
  await page.close()
  return bytes / 1000 / WATCHED_WORDS
}

/** Marking a word drops the stored page, so each visit begins by asking the server for one. */
async function visit(context: BrowserContext): Promise<Visit> {
  const first = await start(context)
  await quiet(first.page)
  await first.page.close()

  const { page, ms: restart } = await start(context)
  const firstMark = await markWord(page)
  await timeTap(page, action('Mastered'), action('Know it')) // the due words would run out
  await networkRests(page)
  const laterMark = await markWord(page)
  const list = await timeTap(page, 'role=tab[name="Vocabulary"]', COUNTED_LIST)
  await quiet(page)
  const typing = await slowestKey(page)
  await page.close()
  return { feedStart: first.ms, restart, list, firstMark, laterMark, typing }
}

async function markWord(page: Page): Promise<number> {
  await quiet(page)
  const [ms] = await Promise.all([
    timeTap(page, action('Know it'), action('Mastered')),
    page.waitForResponse(/\/v1\/state\/transactions/), // or the next start shows the word again
  ])
  await quiet(page)
  return ms
}

/** After the first clip, a start goes on in the workers: it connects, and stores the words to recall. */
async function networkRests(page: Page): Promise<void> {
  const asksSoon = () => page.waitForRequest(/\/v1\//, { timeout: 2000 }).catch(() => null)
  while (await asksSoon());
}

/** The longest time from a key to the frame that shows what it did to the text. */
async function slowestKey(page: Page): Promise<number> {
  await press(page, 'Look up')
  await page.locator('input:focus').waitFor()
  await quiet(page)
  const times = await page.evaluateHandle(() => {
    const noted: number[] = []
    addEventListener(
      'keydown',
      async ({ timeStamp, target }) => {
        const field = target as HTMLInputElement
        const before = field.value
        do await new Promise(requestAnimationFrame)
        while (field.value === before)
        setTimeout(() => noted.push(performance.now() - timeStamp)) // after this frame is painted
      },
      true,
    )
    return noted
  })
  for (const pause of KEY_PAUSES_MS) {
    for (const key of [...SEARCH, ...Array.from(SEARCH, () => 'Backspace')]) {
      await page.keyboard.press(key)
      await page.waitForTimeout(pause)
    }
  }
  await quiet(page)
  return times.evaluate((noted) => Math.max(...noted))
}
