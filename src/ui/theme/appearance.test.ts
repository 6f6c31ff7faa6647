import { Uniwind } from 'uniwind'
import { beforeEach, expect, it, vi } from 'vitest'
import { getDeviceDatabase } from '@/lib/device/deviceDatabase'
import { deviceSetting } from '@/lib/settings/deviceSettings'
import { changeAppearance, initializeAppearance } from './appearance'

const build = vi.hoisted(() => ({ dark: true }))
vi.mock('@/config/featureFlags', () => ({
  LOCAL_FEATURE_FLAGS: {},
  featureFlags: { isFeatureEnabled: () => build.dark },
}))

// The same stored value without the rules of the appearance.
const stored = deviceSetting({ key: 'appearance', defaultValue: 'light', decode: String })

beforeEach(async () => {
  await stored.reset().commit()
  Uniwind.setTheme('light')
})

it.each([
  { value: 'dark', shown: 'dark', why: 'it is what the learner chose' },
  { value: 'sepia', shown: 'light', why: 'there is no such appearance' },
])('starts $shown with "$value" stored: $why', async ({ value, shown }) => {
  await stored.set(value).commit()
  Uniwind.setTheme(shown === 'dark' ? 'light' : 'dark')
  await initializeAppearance()
  expect(Uniwind.currentTheme).toBe(shown)
})

it('shows a choice at once and keeps it', async () => {
  await changeAppearance('dark')
  expect(Uniwind.currentTheme).toBe('dark')
  expect(await stored.refresh()).toBe('dark')
})

it('takes back a choice that could not be stored, unless a later one is on the screen', async () => {
  await refuseToStore('dark')
  await expect(changeAppearance('dark')).rejects.toThrow()
  expect(Uniwind.currentTheme).toBe('light')

  const themes: string[] = []
  const setTheme = vi
    .spyOn(Uniwind, 'setTheme')
    .mockImplementation((theme) => void themes.push(theme))
  const [first] = await Promise.allSettled([changeAppearance('dark'), changeAppearance('light')])
  setTheme.mockRestore()
  expect(first.status).toBe('rejected')
  expect(themes).toEqual(['light', 'light', 'dark', 'light'])
})

it('stays light in a build without a dark mode, whatever is stored', async () => {
  await stored.set('dark').commit()
  build.dark = false
  vi.resetModules()
  const appearance = await import('./appearance')
  const { Uniwind: engine } = await import('uniwind')
  engine.setTheme('dark')
  await appearance.initializeAppearance()
  expect(engine.currentTheme).toBe('light')
  await expect(appearance.changeAppearance('dark')).rejects.toThrow('Dark mode is unavailable.')
})

async function refuseToStore(value: string): Promise<void> {
  const database = await getDeviceDatabase()
  await database.execute(
    `CREATE TRIGGER full_disk BEFORE INSERT ON ps_data_local__local_device_values
     WHEN NEW.data LIKE '%${value}%' BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  )
}
