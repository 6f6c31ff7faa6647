import type { Locator, Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { courseRelease } from '../local-services/api/course/publishedCourse.ts'
import { playingVideos, shownClip } from './feed.ts'
import { openApp, PHONES, picture, tab } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { control, fillSignInSheet } from './signIn.ts'

const browser = await setUpBrowser()

const LEVEL = 'mivelo-basic:basic'
const answers = {
  course: 'ja',
  level: LEVEL,
  startingLevelId: LEVEL,
  motivations: ['anime'],
  dailyMinutes: 10,
}

type Use = (control: Locator) => Promise<void>
const byFinger: Use = (control) => control.tap()

/** Reaches the control by the Tab key, and within a group of radio buttons by the arrows. */
const byKeyboard: Use = async (control) => {
  const { keyboard } = control.page()
  await control.and(control.page().locator(':not([aria-disabled="true"])')).waitFor()
  for (let presses = 0; presses < 40; presses += 1) {
    if (await control.evaluate((element) => element === document.activeElement))
      return keyboard.press('Enter')
    const isInGroup = await control.evaluate(
      (element) =>
        element.closest('[role="radiogroup"]')?.contains(document.activeElement) ?? false,
    )
    await keyboard.press(isInGroup ? 'ArrowDown' : 'Tab')
  }
  throw new Error(`The keyboard never reaches ${control}`)
}

const LEARNERS = [
  { how: 'by finger', use: byFinger, size: 'large', reducedMotion: 'no-preference' },
  { how: 'by keyboard, without motion', use: byKeyboard, size: 'small', reducedMotion: 'reduce' },
] as const

async function open({ size, reducedMotion }: (typeof LEARNERS)[number], record: object | null) {
  const context = await browser.newContext({
    viewport: PHONES[size],
    reducedMotion,
    locale: 'en-US',
    ignoreHTTPSErrors: true,
    hasTouch: true,
  })
  return openApp(context, '/', record && { completed: false, ...record })
}

const byId = (page: Page, id: string) => page.locator(`[data-testid="${id}"]:not([inert] *)`)
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const started = (page: Page) => page.getByTestId('startup-artwork').waitFor({ state: 'detached' })

it.each(LEARNERS)('a new guest goes from the launch to a playing clip, $how', async (learner) => {
  const page = await open(learner, null)
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(error.message))
  const pass = async (name: string, ...ids: string[]) => {
    for (const id of ids.slice(0, -1)) await learner.use(byId(page, id))
    const last = byId(page, ids.at(-1)!)
    await last.waitFor()
    await started(page)
    await picture(page, `onboarding-${learner.size}-${name}`)
    await learner.use(last)
  }
  await pass('1-launch', 'magic-launch-start')
  await pass('2-goal', 'magic-goal-jlpt', 'magic-quiz-next-quiz-goal')
  await pass('3-level', 'magic-level-basic_conversations', 'magic-quiz-next-quiz-level')
  await pass('4-pain', 'magic-pain-structure', 'magic-quiz-next-quiz-pain')
  await pass('5-try-out', 'magic-trial-swipe-cue', 'magic-trial-skip')
  await pass('6-pace', 'magic-pace-15', 'magic-quiz-next-quiz-pace')
  await pass('7-plan', 'magic-blueprint-continue')
  // The first of the five clips that the plan has shown at this level.
  await shownClip(page).getByText('一緒に', { exact: true }).first().waitFor()
  await expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])

  const scripts: string[] = []
  page.on('request', (request) => scripts.push(request.url()))
  await page.reload()
  await shownClip(page).waitFor()
  expect(scripts.filter((address) => /onboarding/i.test(address))).toEqual([])
  expect(errors).toEqual([])
})

it.each(LEARNERS)(
  'an account from the wall starts at the level that was answered, $how',
  async (learner) => {
    const page = await open(learner, { step: 'signup-wall', answers })
    const address = `${learner.size}@example.com`
    const enter = async (label: string, text: string) =>
      page.getByLabel(label, { exact: true }).fill(text)
    await button(page, 'Create account').waitFor()
    await started(page)
    await picture(page, `onboarding-${learner.size}-9-wall`)
    for (const name of ['Create account', 'Sign up', 'Continue with email'])
      await learner.use(button(page, name))
    await enter('Email', address)
    await learner.use(button(page, 'Continue'))
    await page.getByLabel('Six-digit code').waitFor()
    await enter('Six-digit code', (await control(page, `codes/${address}`, 'GET')).code)
    await enter('Password', 'correct horse')
    await learner.use(button(page, 'Continue'))

    await button(page, 'Start learning').waitFor()
    await page.reload()
    await button(page, 'Start learning').waitFor()
    await started(page)
    await picture(page, `onboarding-${learner.size}-10-splash`)
    await learner.use(button(page, 'Start learning'))

    const [course] = (await courseRelease('en')).manifest.directory.courses
    const firstStop = course!.levels.find(({ id }) => id === LEVEL)!.sections[0]!.nodes[0]!
    await learner.use(byId(page, `path-node-${firstStop.id}`))
    await learner.use(byId(page, 'course-start'))
    await page.getByTestId('course-webview').waitFor()
  },
)

it('a release that fails once, a reload and a change of mind strand nobody', async () => {
  services.control.plan({ path: '/v1/courses/release', status: 400, times: 1 })
  const page = await open(LEARNERS[0], null)
  await byId(page, 'magic-launch-start').click()
  await page.reload()

  const { emailAddress } = await control(page, 'accounts', 'POST', {})
  await byId(page, 'magic-launch-login').click()
  await fillSignInSheet(page, emailAddress)
  await tab(page, 'Me').waitFor()
})

it('a guest whose plan was accepted before a reload goes on, in the language of their record', async () => {
  const page = await open(LEARNERS[0], { step: 'plan-loaded', answers, supportLanguage: 'zh-CN' })
  await page.getByRole('tab', { name: '视频' }).waitFor()
})
