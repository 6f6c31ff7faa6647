import startupArtwork from '../../../assets/brand/splash-screen.png'
import type { ReloadScreen } from '@/platform/updates/contract'

export { startupArtwork }

/** While an update starts, the learner goes on seeing the start-up picture. */
export const startupReloadScreen: ReloadScreen = {
  image: startupArtwork,
  imageResizeMode: 'cover',
  imageFullScreen: true,
  fade: false,
  spinner: { enabled: false },
}
