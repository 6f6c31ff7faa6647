import { View } from 'react-native'
import Svg, { G, Path } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'

/** In the units of its drawing. */
export const RIBBON = { width: 92, height: 96, tipY: 82 }

const PEN = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const

type BrushProps = { width?: number; tone?: 'action' | 'known' }

/** A stroke under a word, with the dry edge of the brush beneath it. */
export function EditorialBrushUnderline({ width = 162, tone = 'action' }: BrushProps) {
  const color = useThemeColor(tone)
  return (
    <View aria-hidden className="-mt-[3px]">
      <Svg width={width} height={10} viewBox="0 0 180 14">
        <G {...PEN} stroke={color}>
          <Path d="M4 9 C48 4.5 118 3.2 176 5" strokeWidth={4.2} />
          <Path d="M26 12.6 C64 10 112 9.2 150 10" strokeWidth={1.8} opacity={0.42} />
        </G>
      </Svg>
    </View>
  )
}

/** An arrow drawn by hand, with a loop. It points to the right. */
export function EditorialInkRibbon({ width = 88 }: { width?: number }) {
  const color = useThemeColor('ink-secondary')
  const height = Math.round((width * RIBBON.height) / RIBBON.width)
  return (
    <View aria-hidden>
      <Svg width={width} height={height} viewBox={`0 0 ${RIBBON.width} ${RIBBON.height}`}>
        <G {...PEN} stroke={color} strokeWidth={1.75}>
          <Path
            d="M48 5 C53 20 45 37 29 41 C13 45 9 28 21 25 C35 22 38 42 35 54 C31 74 54 83 83 82"
            opacity={0.62}
          />
          <Path d="M39 74 C47 83 60 86 72 85.5" strokeWidth={0.95} opacity={0.28} />
          <Path d="M74 75.5 L83 82 L74.5 89" opacity={0.68} />
        </G>
      </Svg>
    </View>
  )
}
