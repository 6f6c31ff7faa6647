/*
 * Paints a vertical gradient and lays a translucent layer over it. It fills its parent, lets
 * touches through and is hidden from screen readers. Having no props, the memoized component isn't
 * drawn again just because the page around it is.
 */
import { memo, useId } from 'react'
import { View } from 'react-native'
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

/** The still ground of a feed page. */
export const ClipBackdrop = memo(function ClipBackdrop() {
  // With one name for all, every page would lose its gradient when the first one is hidden.
  const gradient = `clip-backdrop-${useId().replace(/\W/g, '')}`
  // The SVG stops need colour values, not class names. The blend ends at 0.45: on a page 1000
  // high, everything below 450 is plain `sheet`.
  const wash = useThemeColor('clip-wash')
  const sheet = useThemeColor('clip-sheet')
  return (
    <View
      testID="clip-static-backdrop"
      className="absolute inset-0 bg-sheet"
      style={{ pointerEvents: 'none' }}
      aria-hidden
    >
      <Svg width="100%" height="100%">
        <Defs>
          <LinearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
            <Stop offset={0} stopColor={wash} />
            <Stop offset={0.45} stopColor={sheet} />
            <Stop offset={1} stopColor={sheet} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${gradient})`} />
      </Svg>
      <View
        testID="clip-static-frost"
        className="absolute inset-0 bg-clip-ground"
        style={{ opacity: nativeVisualTokens.clipBackdrop.frostOpacity }}
      />
    </View>
  )
})
