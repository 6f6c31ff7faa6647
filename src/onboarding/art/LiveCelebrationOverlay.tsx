/*
 * Plays confetti and a small success animation on top of whatever its parent shows.
 */
import { View } from 'react-native'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import confetti from '../../../assets/animations/goal-confetti.riv'
import successPoster from '../../../assets/animations/mastery-success-poster.webp'
import success from '../../../assets/animations/mastery-success.riv'

/** Covers its parent, and lets every touch through. */
export function LiveCelebrationOverlay({ size = 140 }: { size?: number }) {
  // Placed absolutely, so it takes no room in the parent's layout. The confetti grows with `size`,
  // to 210 by 168 at 140, while the success animation keeps its 44 by 44 in the corner.
  return (
    <View aria-hidden className="pointer-events-none absolute inset-0 items-center justify-center">
      <RiveArtwork source={confetti} playing style={{ width: 1.5 * size, height: 1.2 * size }} />
      <RiveArtwork
        source={success}
        poster={successPoster}
        playing
        style={{ position: 'absolute', top: 4, right: 8, width: 44, height: 44 }}
      />
    </View>
  )
}
