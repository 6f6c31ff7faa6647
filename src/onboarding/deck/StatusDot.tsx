/*
 * Draws a round dot, its radius being half its size. Any colour has to come from className.
 */
import { View } from 'react-native'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from './blueprintLayout'

type StatusDotProps = { className: string; size?: number }

export const StatusDot = ({ className, size = LAYOUT.statusDotSize }: StatusDotProps) => (
  <View className={className} style={{ width: size, height: size, borderRadius: size / 2 }} />
)
