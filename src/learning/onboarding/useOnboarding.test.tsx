// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { setInterfaceLanguage } from '@/i18n/translator'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { createSessionQueryClient } from '@/lib/query/accountSession'
import { onboardingRecord } from '@/lib/settings/onboardingRecord'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { simulateAppState } from '@/platform/app-state/index.node'
import { storeRecord, writesOfRecord } from './storedRecord.fixture'
import { useOnboarding, type OnboardingFlowModel } from './useOnboarding'

const application = setUpApplication()
const RELEASE = '/v1/courses/release'
// Unmounts the hook of the last test and takes back its spies, so that a mocked database can't
// reach the next one.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

function start() {
  const client = createSessionQueryClient()
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={client}>{children}</QueryClientProvider>
  )
  const renders: OnboardingFlowModel[] = []
  // push returns the new length, so one less is the index of the model just added. The hook's
  // result is thus the latest model, while renders keeps those of earlier renders too.
  const { result } = renderHook(() => renders[renders.push(useOnboarding()) - 1]!, { wrapper })
  return { client, flow: result, renders }
}

async function loaded() {
  const { client, flow } = start()
  // Waits for the fetches as well as for the flag, because a flow can be ready from stored data
  // while a request is still under way.
  await expect.poll(() => !flow.current.loading && client.isFetching() === 0).toBe(true)
  return { client, flow }
}

// The first test: afterwards this device has a release of its own.
it('fetches a release that has failed again, after a wait and when the learner comes back', async () => {
  // Two refusals are planned, so the third request is the first that can succeed.
  application.control.plan({ path: RELEASE, status: 400, times: 2 })
  const { client, flow } = start()
  // Counts fetches that ended in an error. Reaching two shows that the query fetched again without
  // any help from the learner.
  const failures = () => client.getQueryCache().getAll()[0]?.state.errorUpdateCount
  await expect.poll(failures).toBe(2)
  await expect.poll(() => flow.current.loadError).not.toBeNull()
  // The error is shown while loading goes on: without a release there is nothing to move to yet.
  expect(flow.current.loading).toBe(true)

  act(() => simulateAppState('active'))
  // Read straight after the return to the application, without polling, so the fetch has to be
  // started by the return itself and not by a later timer.
  expect(client.isFetching()).toBe(1)
  await expect.poll(() => flow.current.loading).toBe(false)
  expect(flow.current).toMatchObject({
    page: 'onboarding',
    loadError: null,
    record: { step: 'launch' },
  })
})

it('keeps the application when a later fetch of the release fails', async () => {
  const { client, flow } = await loaded()
  application.control.plan({ path: RELEASE, status: 400 })
  await act(() => client.refetchQueries())
  // The query really is in error here. Without this check the test would also pass if the planned
  // failure had never been met.
  expect(client.getQueryCache().getAll()[0]?.state.status).toBe('error')
  await act(() => new Promise((resolve) => setTimeout(resolve))) // observers hear of it a task later
  expect(flow.current).toMatchObject({ loading: false, error: null })
})

it('takes the stored record once, and saves one change at a time', async () => {
  await storeRecord('signup-wall')
  const { flow } = await loaded()
  // Changes the stored record behind the flow's back. The flow has already taken its record, so it
  // has to stay at signup-wall.
  await act(() => storeRecord('launch'))
  expect(flow.current).toMatchObject({ inClosingSteps: true, record: { step: 'signup-wall' } })

  const before = await writesOfRecord()
  // Both calls fall in one act, so the second arrives while the first is being saved and is
  // dropped. The step moves from signup-wall to plan-loaded and not on to lesson-splash, and one
  // receipt is added.
  act(() => {
    flow.current.next()
    flow.current.next()
  })
  await expect.poll(() => flow.current.saving).toBe(false)
  expect(flow.current.record.step).toBe('plan-loaded')
  expect(await writesOfRecord()).toBe(before + 1)
})

it('commits the same write again when its answer was lost, and reports the completion once', async () => {
  await storeRecord('lesson-splash')
  const { flow } = await loaded()
  const events: string[] = []
  const stop = addProductObserver(({ name }) => void events.push(name))
  const before = await writesOfRecord()
  const database = await getDeviceDatabase()
  // Bound before the spy replaces the method, so that the mock can still reach the real write.
  const write = database.writeTransaction.bind(database)
  // The write goes through and the error comes after it, so the record is stored while the caller
  // is told that it failed. The mock applies once, and the retry meets the real method.
  vi.spyOn(database, 'writeTransaction').mockImplementationOnce(async (body) => {
    await write(body)
    throw new Error('disk I/O error')
  })
  vi.spyOn(database, 'readTransaction').mockRejectedValueOnce(new Error('disk I/O error'))

  act(() => flow.current.complete())
  await expect.poll(() => flow.current.saveError).not.toBeNull()
  // What couldn't be confirmed isn't shown as done: the page stays, and there is no starting point
  // yet.
  expect(flow.current).toMatchObject({ page: 'onboarding', preferences: { startingPoint: null } })

  act(() => flow.current.retry())
  await expect.poll(() => flow.current.page).toBe('account')
  // Two commits leave one receipt because the retry uses the write that failed instead of making a
  // new one.
  expect(await writesOfRecord()).toBe(before + 1)
  expect(flow.current).toMatchObject({
    error: null,
    inClosingSteps: false,
    preferences: { startingPoint: { levelId: 'mivelo-basic:basic' } },
  })
  // A further save of a record that is already completed must not report the completion again.
  await act(() => flow.current.rememberLanguage('zh-CN'))
  expect(events).toEqual(['onboarding_completed'])
  stop()
})

it('begins anew when the learner says so, where another version left a record', async () => {
  await storeRecord('launch')
  const database = await getDeviceDatabase()
  // Puts a step that this code doesn't know into the stored text, below the level of the typed
  // record.
  await database.execute(
    `UPDATE local_device_values SET payload = replace(payload, '"launch"', '"welcome-tour"')
     WHERE id = 'onboarding.record'`,
  )
  // Makes the record be read from the database again. The read is expected to fail, and what
  // counts is the state that it leaves for the flow.
  await onboardingRecord.refresh().catch(() => {})
  const { flow } = await loaded()
  expect(flow.current).toMatchObject({ unreadable: true, loadError: expect.any(Error) })
  act(() => flow.current.startOver())
  await expect.poll(() => flow.current.loadError).toBeNull()
  expect(flow.current).toMatchObject({ loading: false, record: { step: 'launch' } })
})

it('is completed by a language from the settings, and ignores one that is not offered', async () => {
  await storeRecord('launch')
  const { flow } = await loaded()
  // No save may begin for a language that isn't offered, and saving would be true at once if one
  // had.
  act(() => flow.current.setSupportLanguage('tlh'))
  expect(flow.current.saving).toBe(false)
  await act(() => flow.current.rememberLanguage('zh-Hant'))
  // Reads back what was stored rather than what the flow holds. The learner was at the launch, so
  // completion has also moved the step to lesson-splash.
  expect(await onboardingRecord.refresh()).toMatchObject({
    completed: true,
    step: 'lesson-splash',
    supportLanguage: 'zh-Hant',
  })
})

it('has a finished learner from its first render on, without a release in their new language', async () => {
  await storeRecord('launch')
  const before = await loaded()
  await act(() => before.flow.current.rememberLanguage('zh-Hant'))
  cleanup()
  // More failures than the two awaited below, so no release arrives in the new language while the
  // test looks.
  application.control.plan({ path: RELEASE, status: 400, times: 9 })
  setInterfaceLanguage('zh-Hant')
  // A new client starts with no release in memory, as after a restart; the record on the device is
  // still there.
  const { client, flow, renders } = start()
  await expect.poll(() => client.getQueryCache().getAll()[0]?.state.errorUpdateCount).toBe(2)
  expect(flow.current.entryLevels).toEqual([])
  // Goes through the recorded renders from the first on, so even a brief flash of loading, of an
  // error or of the onboarding page would fail the test.
  expect(
    renders.filter(({ loading, error, page }) => loading || error || page !== 'account'),
  ).toEqual([])
})
