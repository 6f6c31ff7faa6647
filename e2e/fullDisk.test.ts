/*
 * Fills in the onboarding, takes away the storage just before the plan is accepted, and expects a
 * message, then a successful retry once the limit is gone.
 */
import { it } from 'vitest'
import { newPhone, picture, press, tab, url } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'

const browser = await setUpBrowser()

/** For so long the browser trusts what it knows of the free space. */
const SPACE_KNOWN_MS = 31_000

it('a plan that finds no room on the device is saved once there is some', async () => {
  const { context, page } = await newPhone(browser, { size: 'small', onboarding: null })
  const devtools = await context.newCDPSession(page)
  // Called without a size, it lifts the limit again.
  const limitSpace = (quotaSize?: number) =>
    devtools.send('Storage.overrideQuotaForOrigin', { origin: new URL(url()).origin, quotaSize })
  const byId = (id: string) => page.locator(`[data-testid="${id}"]:not([inert] *)`)
  const answers = ['launch-start', 'goal-jlpt', 'quiz-next-quiz-goal']
  answers.push('level-basic_conversations', 'quiz-next-quiz-level')
  answers.push('pain-structure', 'quiz-next-quiz-pain', 'trial-skip')
  answers.push('pace-15', 'quiz-next-quiz-pace')
  for (const answer of answers) await byId(`magic-${answer}`).click()
  const accept = byId('magic-blueprint-continue')
  await accept.waitFor()

  // Set only after all answers are given, so that accepting the plan is what meets the full disk.
  // The wait outlasts what the browser remembers of the free space.
  await limitSpace(1)
  await page.waitForTimeout(SPACE_KNOWN_MS)
  await accept.click()
  await page.getByText('Your choices couldn’t be saved on this device.').waitFor()
  await picture(page, 'full-disk')

  await limitSpace()
  await press(page, 'Retry')
  await tab(page, 'Videos').waitFor()
  // Only a plan that was really stored brings the learner back to the tabs after a reload.
  await page.reload()
  await tab(page, 'Videos').waitFor()
})
