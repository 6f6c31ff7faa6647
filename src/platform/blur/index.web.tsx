import { View } from 'react-native'
import type { BlurredView } from './contract'

const PIXELS_PER_INTENSITY = 0.2

export const Blurred: BlurredView = ({ intensity, children }) => (
  <View style={{ filter: `blur(${intensity * PIXELS_PER_INTENSITY}px)` }}>{children}</View>
)
