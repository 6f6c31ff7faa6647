import * as nativeSplash from 'expo-splash-screen'
import type { Splash } from './contract'

export const splash: Splash = {
  async hold() {
    nativeSplash.setOptions({ fade: false })
    await nativeSplash.preventAutoHideAsync()
  },
  hide: () => nativeSplash.hideAsync(),
}
