import { useLocalSearchParams } from 'expo-router'
import { signInStates } from '@/account/signIn.states'
import { serviceConnectivityStates } from '@/shell/ServiceConnectivityScreen.states'
import { GalleryScreen } from '@/ui/gallery/GalleryScreen'
import { uiStates } from '@/ui/gallery/uiStates'

/** For development and tests: `/gallery?component=Button&theme=dark&language=en`. */
export default function Gallery() {
  const chosen = useLocalSearchParams<{ theme?: string; language?: string; component?: string }>()
  if (process.env.EXPO_PUBLIC_GALLERY !== '1') return null
  return (
    <GalleryScreen
      components={[...uiStates, signInStates, serviceConnectivityStates]}
      {...chosen}
    />
  )
}
