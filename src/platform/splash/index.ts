import * as nativeSplash from 'expo-splash-screen'
import type { Splash } from './contract'

export const splash: Splash = {
  async hold() {
    nativeSplash.setOptions({ fade: false, duration: 0 }) // Android goes by the duration alone
    await nativeSplash.preventAutoHideAsync()
  },
  hide: () => nativeSplash.hideAsync(),
}
