import { featureFlags, LOCAL_FEATURE_FLAGS } from '@/config/featureFlags'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { setActiveTheme, useActiveTheme } from './activeTheme'

export type Appearance = 'light' | 'dark'

/** Whether the learner may choose the dark theme. Without it everything is light. */
export const darkModeEnabled: boolean =
  featureFlags.isFeatureEnabled('darkMode.enabled') ?? LOCAL_FEATURE_FLAGS['darkMode.enabled']

const setting = deviceSetting<Appearance>(
  {
    key: 'appearance',
    defaultValue: 'light',
    decode(value) {
      if (value === 'dark' || value === 'light') return value
      throw new Error('Invalid appearance preference.')
    },
  },
  'mivelo.appearance.v1',
  (text) => (text === 'dark' ? 'dark' : 'light'),
)
let changes = 0

/** Shows the stored choice. Whatever goes wrong, the application starts, and starts light. */
export async function initializeAppearance(): Promise<void> {
  if (!darkModeEnabled) return applyAppearance('light')
  const stored = await setting.get().catch((): Appearance => 'light')
  applyAppearance(stored)
}

/** Shows the choice at once and stores it. What can't be stored is taken back. */
export async function changeAppearance(appearance: Appearance): Promise<void> {
  if (appearance === 'dark' && !darkModeEnabled) throw new Error('Dark mode is unavailable.')
  await initializeAppearance()
  changes += 1
  const change = changes
  applyAvailable(appearance)
  try {
    await setting.set(appearance).commit()
  } catch (error) {
    // A later choice is on the screen already, and must stay there.
    if (change === changes) applyAvailable(setting.snapshot().data?.value ?? 'light')
    throw error
  }
}

export const applyAppearance = (appearance: Appearance): void => setActiveTheme(appearance)
export const useAppAppearance = (): Appearance => useActiveTheme()

function applyAvailable(appearance: Appearance): void {
  applyAppearance(darkModeEnabled ? appearance : 'light')
}
