/*
 * Plays a greeting animation, centred in a box of the given height.
 */
import { View } from 'react-native'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import poster from '../../../assets/mascot/path/path-preview-greetings-poster.webp'
import greetings from '../../../assets/mascot/path/path-preview-greetings.riv'

export function PlanEnsembleStage({ size = 92 }: { size?: number }) {
  // The width follows the height at 1.65 to 1, so the default of 92 gives about 152.
  return (
    <View className="items-center justify-center" style={{ height: size }}>
      <RiveArtwork
        source={greetings}
        poster={poster}
        playing
        style={{ width: 1.65 * size, height: size }}
      />
    </View>
  )
}
