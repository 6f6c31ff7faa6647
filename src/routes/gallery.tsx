import { useLocalSearchParams } from 'expo-router'
import { useGuestLanguage } from '@/shell/useGuestLanguage'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import type { GalleryScreen as Screen } from '@/ui/gallery/GalleryScreen'

// Only in builds for a look and for tests: the bundler leaves all of it out of a shipped one.
const gallery =
  process.env.EXPO_PUBLIC_GALLERY === '1'
    ? {
        GalleryScreen: (require('../ui/gallery/GalleryScreen') as { GalleryScreen: typeof Screen })
          .GalleryScreen,
        files: require.context('..', true, /\.states\.tsx$/),
      }
    : null

export default function GalleryRoute() {
  const { theme, language, component } = useLocalSearchParams<Record<string, string>>()
  const speaksIt = useGuestLanguage(gallery ? language : undefined)
  if (!gallery || !speaksIt) return null
  const { GalleryScreen, files } = gallery
  const components = files
    .keys()
    .flatMap((file) => Object.values(files<Record<string, ComponentStates>>(file)))
  return <GalleryScreen components={components} theme={theme} component={component} />
}
