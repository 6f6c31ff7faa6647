import { StyleSheet, View } from 'react-native'
import { Image } from '@/platform/image'

type SquareArtworkProps = { source: number; size: number; testID?: string }

/** A picture that only decorates, whole and in a square. */
export function SquareArtwork({ source, size, testID }: SquareArtworkProps) {
  return (
    <View testID={testID} aria-hidden style={{ width: size, height: size, pointerEvents: 'none' }}>
      <Image source={source} fit="contain" style={StyleSheet.absoluteFill} />
    </View>
  )
}
