/*
 * Draws five icons as SVG strokes on one 256 by 256 grid. Each glyph hands its props on to
 * GlyphCanvas, which sets size, colour, line width and round line ends once on the Svg, so the
 * shapes inside inherit them and mostly give just their geometry. A shape names its own paint
 * where it differs, as the filled spark does.
 */
import type { ComponentProps, ComponentType } from 'react'
import { StyleSheet } from 'react-native'
import type { StyleProp, ViewProps, ViewStyle } from 'react-native'
import Svg, { Line, Path, Rect } from 'react-native-svg'

/**
 * Only 'bold' changes the drawing here: it gives lines of 24 grid units, and the other weights, or
 * none, give 16. 'fill' fills nothing.
 */
export type GlyphWeight = 'thin' | 'light' | 'regular' | 'bold' | 'fill' | 'duotone'

export type GlyphProps = Pick<
  ViewProps,
  | 'testID'
  | 'accessible'
  | 'accessibilityElementsHidden'
  | 'importantForAccessibility'
  | 'aria-hidden'
> & {
  /**
   * Width and height alike, 20 if left out. Lines scale with it: at 20, a bold one is 24 * 20 /
   * 256, or about 1.9, wide.
   */
  size?: number
  color?: string
  weight?: GlyphWeight
  style?: StyleProp<ViewStyle>
}

export type Glyph = ComponentType<GlyphProps>

/** The speech bubble with its spark. The animated glyph of the clip page is drawn from it too. */
export const CHAT_SPARK_GLYPH = {
  viewBox: '0 0 256 256',
  strokeWidth: 16,
  boldStrokeWidth: 24,
  bubblePath:
    'M 203.5 127.2 A 84 84 0 0 1 75.5 207.2 L 50 211 Q 41 212.5 42.5 203.5 L 45.8 175.4 A 84 84 0 0 1 129 52.5',
  line1: { x1: 88, y1: 122, x2: 152, y2: 122 },
  line2: { x1: 88, y1: 154, x2: 136, y2: 154 },
  sparkPath: 'M 188 28 Q 195 59 226 66 Q 195 73 188 104 Q 181 73 150 66 Q 181 59 188 28 Z',
  sparkCenter: { x: 188, y: 66 },
} as const

/**
 * A shaft and its head, then the same pair turned by half about the centre (128, 128): 44 106
 * becomes 212 150. The strings also serve as React keys, so no two may be equal.
 */
const LOOP_ARROWS = [
  'M44 106 L44 82 A28 28 0 0 1 72 54 L204 54',
  'M180 32 L206 54 L180 76',
  'M212 150 L212 174 A28 28 0 0 1 184 202 L52 202',
  'M76 180 L50 202 L76 224',
]
const joined = { strokeLinejoin: 'round' } as const

/**
 * The canvas fills nothing, so the spark needs the colour as its own fill. Without a stroke, it
 * keeps its size at each weight.
 */
export const ChatSparkGlyph: Glyph = (props) => (
  <GlyphCanvas {...props}>
    <Path d={CHAT_SPARK_GLYPH.bubblePath} {...joined} />
    <Line {...CHAT_SPARK_GLYPH.line1} />
    <Line {...CHAT_SPARK_GLYPH.line2} />
    <Path d={CHAT_SPARK_GLYPH.sparkPath} fill={props.color} stroke="none" />
  </GlyphCanvas>
)

export const ClipLoopVideoGlyph: Glyph = (props) => (
  <GlyphCanvas {...props}>
    {[...LOOP_ARROWS, 'M110 102 L156 128 L110 154 Z'].map((d) => (
      <Path key={d} d={d} {...joined} />
    ))}
  </GlyphCanvas>
)

export const ClipLoopAudioGlyph: Glyph = (props) => (
  <GlyphCanvas {...props}>
    {[...LOOP_ARROWS, 'M88 114 L110 114 L138 92 L138 164 L110 142 L88 142 Z'].map((d) => (
      <Path key={d} d={d} {...joined} />
    ))}
    <Path d="M164 106 A28 28 0 0 1 164 150" />
  </GlyphCanvas>
)

/**
 * The rear card's outline is left open and ends at x = 92, the front card's left edge. The front
 * card has no fill, so a closed outline would show through it.
 */
export const FlashcardsGlyph: Glyph = (props) => (
  <GlyphCanvas {...props}>
    <Path
      d="M92 54 L57.5 62.6 Q42 66.5 45.9 82 L72.1 186.8 Q76 202.5 91.5 198.6 L92 198.5"
      {...joined}
    />
    <Rect x={92} y={40} width={122} height={172} rx={16} {...joined} />
    <Line x1={125} y1={108} x2={181} y2={108} />
    <Line x1={136} y1={144} x2={170} y2={144} />
  </GlyphCanvas>
)

export const KanaHiraganaGlyph: Glyph = (props) => (
  <GlyphCanvas {...props}>
    <Path d="M56 78 C98 76 146 72 192 64" />
    <Path d="M118 40 C110 92 108 156 122 208" />
    <Path
      d="M168 106 C158 164 114 206 76 204 C50 202 44 176 62 150 C84 118 148 106 186 126 C214 140 212 184 174 206"
      {...joined}
    />
  </GlyphCanvas>
)

function GlyphCanvas({
  size = 20,
  color,
  weight,
  style,
  children,
  ...rest
}: GlyphProps & { children: React.ReactNode }) {
  return (
    <Svg
      width={size}
      height={size}
      viewBox={CHAT_SPARK_GLYPH.viewBox}
      fill="none"
      stroke={color}
      strokeWidth={
        weight === 'bold' ? CHAT_SPARK_GLYPH.boldStrokeWidth : CHAT_SPARK_GLYPH.strokeWidth
      }
      strokeLinecap="round"
      style={StyleSheet.flatten(style) as ComponentProps<typeof Svg>['style']}
      {...rest}
    >
      {children}
    </Svg>
  )
}
