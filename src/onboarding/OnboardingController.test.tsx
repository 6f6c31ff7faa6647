// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setUpApplication } from '../../local-services/application.ts'
import { AuthProvider } from '@/account/AuthProvider'
import { courseReleaseQuery } from '@/course/content/courseReleaseQuery'
import { setInterfaceLanguage } from '@/i18n/translator'
import { storeRecord, writesOfRecord } from '@/learning/onboarding/storedRecord.fixture'
import { useOnboarding } from '@/learning/onboarding/useOnboarding'
import * as connectivity from '@/lib/connectivity/serviceConnectivity'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { createQueryClient } from '@/lib/query/createQueryClient'
import { createSessionQueryClient } from '@/lib/query/accountSession'
import { onboardingRecord } from '@/lib/settings/onboardingRecord'
import { backButton } from '@/platform/back-button'
import { notificationCenter } from '@/platform/notifications/index.node'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { reminderPreferences } from '@/settings/reminders/reminderPreferences'
import { OnboardingController } from './OnboardingController'
import { wrapper as InPhone } from './showcase.fixture'

// The helpers below drive the whole flow by test ids and visible texts, and each test checks what
// ends up in the stored record, the reminder preferences or the notification centre.
setUpApplication()
/**
 * A Set keeps the order of insertion, so its last entry is the listener that was added last, and
 * that is the one `pressBackKey` calls.
 */
const backListeners = new Set<() => void>()
beforeEach(async () => {
  // The preferences are stored outside the rendered tree, so `cleanup` doesn't clear them, and
  // reminders allowed in one test would otherwise still be on in the next.
  await reminderPreferences.reset().commit()
  // The tests find buttons and messages by their English words, such as “Retry”.
  setInterfaceLanguage('en')
  simulateReducedMotion(true)
  // The function returned is the unsubscriber: a screen that stops listening leaves the set, which
  // lets a test check that nobody listens.
  vi.spyOn(backButton, 'consume').mockImplementation((listener) => {
    backListeners.add(listener)
    return () => void backListeners.delete(listener)
  })
})
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/**
 * The two plain words are signals for the helpers: `show` waits until “loading” is gone, and the
 * tests take “the application” as proof that the onboarding is over.
 */
function Root({ signedIn }: { signedIn: boolean }) {
  const flow = useOnboarding()
  if (flow.loading) return 'loading'
  if (flow.page === 'account') return 'the application'
  return <OnboardingController flow={flow} signedIn={signedIn} />
}

/** As at the start, and as after a change of session: nothing that was mounted before is left. */
async function open({ signedIn = false } = {}) {
  cleanup()
  createSessionQueryClient() // the last one remembers the answers
  return show({ signedIn })
}

/** A lost connection takes the screens away, and brings them back. */
async function loseConnection() {
  // The screens must unmount while the status still reads “unavailable”, and the spy must be gone
  // before they are drawn again. Unlike `open`, this makes no new session client, so the answers
  // in memory can be found again.
  const { getServiceConnectivitySnapshot: get } = connectivity
  const reads = vi.spyOn(connectivity, 'getServiceConnectivitySnapshot')
  reads.mockReturnValue({ ...get(), status: 'unavailable' })
  cleanup()
  reads.mockRestore()
  await show()
}

/**
 * Each call makes its own query client, so nothing is left in the cache from an earlier one. The
 * client is returned for a test that wants to change cached data.
 */
async function show({ signedIn = false } = {}) {
  const client = createQueryClient()
  render(
    <QueryClientProvider client={client}>
      <AuthProvider>
        <InPhone>
          <Root signedIn={signedIn} />
        </InPhone>
      </AuthProvider>
    </QueryClientProvider>,
  )
  // Both conditions are needed: the loading text may be gone while a query is still running, and a
  // test would then act on data that is about to change.
  await expect.poll(() => !screen.queryByText('loading') && client.isFetching() === 0).toBe(true)
  return client
}

/** Observers of a query, and the effects that enable a button, come a task after the change. */
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve)))
const sees = (text: string | RegExp) => expect.poll(() => screen.queryByText(text)).not.toBeNull()
const pressBackKey = () => act(() => [...backListeners].at(-1)?.())
/**
 * A button can be found before the effect that enables it has run, hence the wait between finding
 * and clicking.
 */
const pressText = async (text: string) => {
  await sees(text)
  await settle()
  fireEvent.click(screen.getByText(text))
}
/**
 * The ids are pressed strictly in turn, each one awaited first, because a press may bring the
 * screen that holds the next. Where several elements share an id, the first is taken.
 */
async function press(...ids: string[]) {
  for (const id of ids) {
    await expect.poll(() => screen.queryAllByTestId(id).length).toBeGreaterThan(0)
    await act(async () => fireEvent.click(screen.getAllByTestId(id)[0]!))
  }
}
/**
 * Takes the bare names of the questions: `next('level', 'pain')` presses
 * `magic-quiz-next-quiz-level`, then `magic-quiz-next-quiz-pain`.
 */
const next = (...steps: string[]) => press(...steps.map((step) => `magic-quiz-next-quiz-${step}`))

/**
 * Ends on the step that asks for reminders. Its choices are the source of what the tests expect in
 * the record: the goal 'travel', the level 'various_topics' and 20 words, which become 20 minutes.
 */
async function reachPrimer() {
  await press('magic-launch-start', 'magic-goal-travel')
  await next('goal')
  await press('magic-level-various_topics')
  await next('level', 'pain')
  await press('magic-trial-skip', 'magic-pace-20')
  await next('pace')
}

it('writes nothing during the questions, then the answers, then the completion', async () => {
  await onboardingRecord.reset().commit()
  const before = await writesOfRecord()
  await open()
  // The first step doesn't take the back key, so it keeps its usual effect there.
  expect(backListeners.size).toBe(0)
  await reachPrimer()
  await press('notify-primer-slot-08:30', 'notify-primer-allow')
  await expect.poll(() => notificationCenter.scheduled.length).toBeGreaterThan(0)
  expect(await reminderPreferences.get()).toMatchObject({ dailyEnabled: true, dailyTime: '08:30' })
  expect(screen.getByTestId('blueprint-plan-summary').textContent).toContain('08:30')

  // Back from the plan to the question about reminders, now to refuse what was just allowed. The
  // refusal has to undo the stored preferences as well as the plan's text.
  pressBackKey()
  await press('notify-primer-skip')
  expect(screen.getByTestId('blueprint-plan-summary').textContent).not.toContain('08:30')
  await expect.poll(() => notificationCenter.scheduled).toEqual([])
  expect(await reminderPreferences.get()).toMatchObject({
    dailyEnabled: false,
    streakEnabled: false,
  })
  // The reminders have been switched on and off by now, yet the onboarding record is untouched.
  expect(await writesOfRecord()).toBe(before)

  await press('magic-blueprint-continue')
  await sees('the application')
  expect(await writesOfRecord()).toBe(before + 2)
  // An exact comparison: the pains, the subtitle mode and the reminder time must not reach the
  // record.
  expect((await onboardingRecord.get())?.answers).toEqual({
    course: 'ja',
    level: 'mivelo-basic:intermediate-1',
    startingLevelId: 'mivelo-basic:intermediate-1',
    motivations: ['travel'],
    dailyMinutes: 20,
  })
})

it('finds the plan as it was after a lost connection', async () => {
  await storeRecord('launch')
  await open()
  await reachPrimer()
  await press('notify-primer-allow')
  const plan = screen.getByTestId('blueprint-plan-summary').textContent
  await loseConnection()
  expect(screen.getByTestId('blueprint-plan-summary').textContent).toBe(plan)
  await press('magic-blueprint-continue')
  await sees('the application')
  expect((await onboardingRecord.get())?.answers.motivations).toEqual(['travel'])
})

it('turns off reminders that were allowed before a restart', async () => {
  await storeRecord('launch')
  await open()
  await reachPrimer()
  await press('notify-primer-allow')
  await expect.poll(() => notificationCenter.scheduled.length).toBeGreaterThan(0)
  // A new session forgets the answers and starts at the launch step, but the stored preferences
  // still have the reminders on. The refusal must therefore go by the preferences.
  await open()
  await reachPrimer()
  await press('notify-primer-skip')
  await expect.poll(() => notificationCenter.scheduled).toEqual([])
})

it('stays on the plan when it can’t be saved, and goes on after a retry', async () => {
  await storeRecord('launch')
  await open()
  await reachPrimer()
  await press('notify-primer-skip')
  // Only the next transaction fails, so the retry can succeed. The spy is set right before the
  // plan is accepted, lest an earlier write use up the failure.
  vi.spyOn(await getDeviceDatabase(), 'writeTransaction').mockRejectedValueOnce(new Error('full'))
  await press('magic-blueprint-continue')
  await sees('Your choices couldn’t be saved on this device.')
  expect(screen.getByTestId('blueprint-stage-eyebrow').textContent).toBe('PICKED FOR YOU')
  await pressText('Retry')
  await sees('the application')
})

it('forgets a plan that couldn’t be saved when the learner goes back to change it', async () => {
  await storeRecord('launch')
  await open()
  await reachPrimer()
  await press('notify-primer-skip')
  vi.spyOn(await getDeviceDatabase(), 'writeTransaction').mockRejectedValueOnce(new Error('full'))
  await press('magic-blueprint-continue')
  await sees('Retry')
  // Leaving the plan drops the failed save together with its message. The second press of the key
  // reaches the pace question.
  pressBackKey()
  expect(screen.queryByText('Retry')).toBeNull()
  pressBackKey()
  await press('magic-pace-5')
  await next('pace')
  await press('notify-primer-skip', 'magic-blueprint-continue')
  await sees('the application')
  // Five, not the 20 of the first attempt: the failed plan must not be written later.
  expect((await onboardingRecord.get())?.answers.dailyMinutes).toBe(5)
})

it('moves on once from the wall when the account that was asked for is there', async () => {
  await storeRecord('signup-wall')
  await open()
  await pressText('Create account')
  const before = await writesOfRecord()
  await open({ signedIn: true })
  await sees(/Ready for lesson 1 of “Basic”/)
  expect(await writesOfRecord()).toBe(before + 2)

  // The key must not lead back to the wall once the account is there: the lesson's button is still
  // found afterwards.
  pressBackKey()
  await pressText('Start learning')
  await sees('the application')

  // No account was asked for this time, so a signed-in learner stays on the wall, and the back key
  // leads from there to 'daily-goal'.
  await storeRecord('signup-wall')
  await open({ signedIn: true })
  expect(await writesOfRecord()).toBe(before + 4)
  pressBackKey()
  await expect.poll(async () => (await onboardingRecord.get())?.step).toBe('daily-goal')
})

it('offers a retry while the course has no lesson, and keeps the answers until it has', async () => {
  await storeRecord('launch')
  const client = await open()
  await reachPrimer()
  // Empties the course in the cache only after the questions, so that the plan is accepted with no
  // level to place the learner in.
  client.setQueryData(
    courseReleaseQuery().queryKey,
    (release) =>
      release && {
        ...release,
        manifest: { ...release.manifest, directory: { schemaVersion: 1 as const, courses: [] } },
      },
  )
  // Lets the screens hear of the emptied course before the plan is accepted.
  await settle()
  await press('notify-primer-skip', 'magic-blueprint-continue')
  await sees(/The course isn’t ready yet/)
  // The plan isn't accepted a second time: once the retry has brought lessons, the runner's effect
  // commits the answers it kept.
  await pressText('Retry')
  await sees('the application')
  expect((await onboardingRecord.get())?.answers.startingLevelId).toBe(
    'mivelo-basic:intermediate-1',
  )
})
