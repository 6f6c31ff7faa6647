/*
 * Tests the appearance setting against the real device database and theme engine, with only the
 * feature flags replaced. Each test starts from a stored "light", written straight into the table,
 * and then looks at the theme shown, the stored text or both. The order of setTheme calls matters
 * as much as the last one, because a choice is shown before it is stored.
 */
import { Uniwind } from 'uniwind'
import { beforeEach, expect, it, vi } from 'vitest'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { getDeviceQueryClient } from '@/lib/query/client'
import { changeAppearance, initializeAppearance } from './appearance'

/**
 * Mock factories are lifted above the imports, so the object they read has to be hoisted with
 * them.
 */
const build = vi.hoisted(() => ({ dark: true }))
vi.mock('@/config/featureFlags', () => ({
  LOCAL_FEATURE_FLAGS: {},
  featureFlags: { isFeatureEnabled: () => build.dark },
}))

beforeEach(() => store('light'))

it.each([
  { value: 'dark', shown: 'dark', why: 'it is what the learner chose' },
  { value: 'sepia', shown: 'light', why: 'there is no such appearance' },
])('starts $shown with "$value" stored: $why', async ({ value, shown }) => {
  await store(value)
  // Starts from the opposite theme, so the check can't pass unless initializeAppearance really
  // sets one.
  Uniwind.setTheme(shown === 'dark' ? 'light' : 'dark')
  await initializeAppearance()
  expect(Uniwind.currentTheme).toBe(shown)
})

it('shows a choice and keeps it', async () => {
  await changeAppearance('dark')
  expect([Uniwind.currentTheme, await stored()]).toEqual(['dark', '"dark"'])
})

it('takes back a choice that could not be stored, unless a later one is on the screen', async () => {
  const database = await getDeviceDatabase()
  // Fails only updates whose data contains "dark", so "light" can still be stored while the
  // trigger exists.
  await database.execute(
    `CREATE TRIGGER full_disk BEFORE UPDATE ON ps_data_local__local_device_values
     WHEN NEW.data LIKE '%dark%' BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  )
  const shown = vi.spyOn(Uniwind, 'setTheme')
  // Empties the list of calls as it reads it, so each check sees only the themes set since the
  // last one.
  const themes = () => shown.mock.calls.splice(0).map(([theme]) => theme)

  await expect(changeAppearance('dark')).rejects.toThrow()
  // Light from the initial read, dark as the choice, light again once storing it has failed.
  expect(themes()).toEqual(['light', 'dark', 'light'])

  const [first] = await Promise.allSettled([changeAppearance('dark'), changeAppearance('light')])
  expect(first.status).toBe('rejected')
  // Both calls first show the stored light, then their own choice. The failed dark adds no fifth
  // entry, because its change number is no longer the latest.
  expect(themes()).toEqual(['light', 'light', 'dark', 'light'])
  await database.execute('DROP TRIGGER full_disk')
})

it('stays light in a build without a dark mode, whatever is stored', async () => {
  await store('dark')
  build.dark = false
  // The flag is read once, when the appearance module loads, so changing it takes a fresh import.
  vi.resetModules()
  const appearance = await import('./appearance')
  const { Uniwind: engine } = await import('uniwind')
  engine.setTheme('dark')
  await appearance.initializeAppearance()
  expect(engine.currentTheme).toBe('light')
  await expect(appearance.changeAppearance('dark')).rejects.toThrow('Dark mode is unavailable.')
})

/** Written without any check, as an older version or a fault may have left it. */
async function store(value: string): Promise<void> {
  const database = await getDeviceDatabase()
  await database.execute(
    "INSERT OR REPLACE INTO local_device_values (id, payload) VALUES ('appearance', ?)",
    [JSON.stringify(value)],
  )
  // The query cache would otherwise go on answering with the value from before this write.
  getDeviceQueryClient().removeQueries({ queryKey: ['device-resource', 'appearance'] })
}

async function stored(): Promise<string | undefined> {
  const database = await getDeviceDatabase()
  const row = await database.getOptional<{ payload: string }>(
    "SELECT payload FROM local_device_values WHERE id = 'appearance'",
  )
  return row?.payload
}
