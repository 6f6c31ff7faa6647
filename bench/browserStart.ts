import { prepareBarePage } from './chromium/bare.ts'
import { inBrowser, signedInPhone, start } from './chromium/learner.ts'
import { fastestInTurns } from './compare.ts'

/** Each start is a new page with new workers. The scripts and the clip are on the device already. */
export default () =>
  inBrowser(async (browser) => {
    const first = await signedInPhone(browser)
    const barePath = await prepareBarePage(first)
    await first.close()
    const startAt = (path: string) => async () => {
      const { page, ms } = await start(first.context(), path)
      await page.close()
      return ms
    }
    const times = await fastestInTurns(startAt('/'), startAt(barePath), 6)
    return [{ name: 'warm start to the first clip', unit: 'ms', goal: '1.5 times', ...times }]
  })
