/*
 * Checks how start-up settles, either with the first frame or through the eight-second fallback,
 * on a fake clock. The log writer is replaced so that each event becomes a pair of its name and
 * the milliseconds since launch. Each test imports the module afresh, because the launch time, the
 * recorded milestones and the settled flag live in module state.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type * as StartupMilestones from './startupMilestones'

const events: unknown[] = []
let startup: typeof StartupMilestones

beforeEach(async () => {
  // The clock must be faked before the import below, which reads the launch time and starts the
  // fallback timer while it loads.
  vi.useFakeTimers()
  vi.resetModules()
  const log = await import('@/lib/telemetry/debugLog')
  events.length = 0
  log.setDebugLogWriter(({ event, fields }) => events.push([event, fields.sinceLaunchMs]))
  startup = await import('./startupMilestones')
})
afterEach(() => void vi.useRealTimers())

it('settles with the first frame, and notes each milestone once', async () => {
  const settled = vi.fn()
  void startup.whenStartupSettled().then(settled)
  vi.advanceTimersByTime(100)
  startup.markStartup('fonts_ready')
  vi.advanceTimersByTime(100)
  startup.markStartup('fonts_ready')
  startup.markFirstFrame()
  startup.markStartup('auth_loaded')
  await vi.advanceTimersByTimeAsync(8000)
  expect(events).toEqual([
    ['fonts_ready', 100],
    ['first_frame', 200],
    ['settled', 200],
  ])
  expect(settled).toHaveBeenCalledOnce()
})

it('settles without a first frame in the end', async () => {
  await vi.advanceTimersByTimeAsync(7999)
  expect(startup.isStartupSettled()).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  startup.markFirstFrame()
  await startup.whenStartupSettled()
  expect(events).toEqual([['settled', 8000]])
})
