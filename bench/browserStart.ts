import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext } from 'playwright-core'
import { openApp, openStoredPhone } from '../e2e/learner.ts'
import { services } from '../e2e/services.ts'
import { prepareBarePage } from './chromium/bare.ts'
import { signInOn, start } from './chromium/learner.ts'
import { fastestInTurns, type BenchRow } from './compare.ts'

/** The browser stores compiled code from a script's second run on, and uses it from the third. */
const ROUNDS = 8
/** A learner stays a while. Only then does the browser get round to storing the engine's code. */
const FIRST_VISIT_MS = 15_000
/** So long the browser keeps a closed page's process and workers. A start that found them would be faster. */
const AFTERLIFE_MS = 500

/** Each start is a new page with new workers. The scripts and the clip are on the device already. */
export default async function (): Promise<BenchRow[]> {
  const profile = await mkdtemp(join(tmpdir(), 'pelto-bench-'))
  const phone = await openStoredPhone(profile)
  try {
    const first = await signInOn(await openApp(phone))
    const barePath = await prepareBarePage(first)
    await first.waitForTimeout(FIRST_VISIT_MS)
    await first.close()
    const times = await fastestInTurns(
      () => timeStart(phone, '/'),
      () => timeStart(phone, barePath),
      ROUNDS,
    )
    return [{ name: 'warm start to the first clip', unit: 'ms', goal: '2.2 times', ...times }]
  } finally {
    await phone.close()
    await services.close()
    await rm(profile, { recursive: true })
  }
}

async function timeStart(phone: BrowserContext, path: string): Promise<number> {
  const { page, ms } = await start(phone, path)
  await page.close()
  await new Promise((resolve) => setTimeout(resolve, AFTERLIFE_MS))
  return ms
}
