import { useLocalSearchParams } from 'expo-router'
import { signInStates } from '@/account/signIn.states'
import { serviceConnectivityStates } from '@/shell/ServiceConnectivityScreen.states'
import { GalleryScreen } from '@/ui/gallery/GalleryScreen'
import { uiStates } from '@/ui/gallery/uiStates'

const components = [...uiStates, signInStates, serviceConnectivityStates]

/** `/gallery?component=Button&theme=dark&language=en` */
function Gallery() {
  const chosen = useLocalSearchParams<{ theme?: string; language?: string; component?: string }>()
  return <GalleryScreen components={components} {...chosen} />
}

/** Only in builds for development and tests. In a shipped one the address leads nowhere. */
export default process.env.EXPO_PUBLIC_GALLERY === '1' ? Gallery : () => null
