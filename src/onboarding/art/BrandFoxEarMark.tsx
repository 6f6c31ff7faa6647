/*
 * Draws a pair of ears in the theme's action colour, scaled from a single height.
 */
import Svg, { Path } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'

/**
 * The left ear only. The second path mirrors it by putting x at 44 - x, so its edge at 20.6 lands
 * at 23.4.
 */
const LEFT_EAR =
  'M3.4 1.2 C13 1.6 20.4 10 20.6 27.2 C20.6 28.8 19.2 29.4 17.8 28.8 C5.6 23.4 0.4 13.6 1 3.6 C1.1 2.2 2 1.1 3.4 1.2 Z'

export function BrandFoxEarMark({ height = 20 }: { height?: number }) {
  const color = useThemeColor('action')
  return (
    <Svg aria-hidden viewBox="0 0 44 30" width={Math.round(height * 1.48)} height={height}>
      <Path d={LEFT_EAR} fill={color} />
      <Path d={LEFT_EAR} fill={color} transform="matrix(-1 0 0 1 44 0)" />
    </Svg>
  )
}
