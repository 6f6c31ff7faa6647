import { View } from 'react-native'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useAppActive } from '@/ui/useAppActive'
import { useReducedMotion } from '@/ui/useReducedMotion'
import poster from '../../../assets/animations/clip-play-button-poster.webp'
import animation from '../../../assets/animations/clip-play-button.riv'

const { playbackOverlay: height } = nativeVisualTokens.iconSize
/** The artwork is drawn in a box of 97 by 46. */
const width = (height * 97) / 46

/** The play button in the middle of a paused clip. */
export function ClipPlayArtwork() {
  const reduced = useReducedMotion({ assumed: true })
  const appActive = useAppActive()
  return (
    <View aria-hidden style={{ pointerEvents: 'none' }}>
      <RiveArtwork
        testID="clip-play-artwork"
        source={animation}
        poster={poster}
        playing={appActive && !reduced}
        style={{ width, height }}
      />
    </View>
  )
}
