/*
 * Times a first visit over a slowed line, from the navigation until "Start now" is visible, for
 * the application and for a bare page. Each visit gets a browser context of its own, so nothing
 * stored by one speeds up the next. The application's visits also leave their earliest first paint
 * in `something`, which becomes the second row.
 */
import { chromium } from 'playwright-core'
import { launchOptions, phoneOptions } from '../e2e/learner.ts'
import { services } from '../e2e/services.ts'
import { buildBarePage } from './chromium/bare.ts'
import { startSlowLine } from './chromium/slowLine.ts'
import { fastestInTurns, type BenchRow } from './compare.ts'

const ROUNDS = 3

/**
 * The button stays hidden until the script has opened the engine, and its text must be the one
 * that `visit` waits for.
 */
const BARE_PAGE = `<!doctype html>
<meta name="viewport" content="width=device-width" />
<button hidden>Start now</button>
<script type="module" src="bareVisit.js"></script>`

/** A newcomer with nothing stored, on a line of 1.6 Mbit/s with a round trip of 150 ms. */
export default async function (): Promise<BenchRow[]> {
  const line = await startSlowLine(services.port)
  const browser = await chromium.launch(launchOptions(line.port))
  let something = Infinity

  async function visit(path: string) {
    const phone = await browser.newContext(phoneOptions())
    const page = await phone.newPage()
    await page.goto(services.url + path, { waitUntil: 'commit' })
    await page.getByText('Start now').waitFor()
    // Both times count from the start of the navigation, so loading the page is included.
    const times = await page.evaluate(() => ({
      now: performance.now(),
      drawn: performance.getEntriesByName('first-contentful-paint')[0]!.startTime,
    }))
    await phone.close()
    return times
  }

  const barePath = await buildBarePage('bareVisit', BARE_PAGE)
  const launch = await fastestInTurns(
    async () => {
      const { now, drawn } = await visit('/')
      something = Math.min(something, drawn)
      return now
    },
    async () => (await visit(barePath)).now,
    ROUNDS,
  )
  await browser.close()
  line.close()
  await services.close()
  const seconds = (ms: number) => ms / 1000
  return [
    {
      name: 'first visit on a slow line, to "Start now"',
      unit: 's',
      goal: '12 s',
      ours: seconds(launch.ours),
      bare: seconds(launch.bare),
    },
    { name: '… to something to look at', unit: 's', goal: '2 s', ours: seconds(something) },
  ]
}
