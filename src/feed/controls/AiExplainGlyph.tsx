/*
 * Draws the bubble as a still SVG and lays the spark over it in its own animated view, so the
 * spark can scale, fade and turn while the bubble stays put. The spark's motion comes from one
 * object kept for the life of the component. Effects tell it to idle, rest or perk up, depending
 * on the props, reduced motion and whether the app is active. Colours follow the backdrop, and so
 * does the size unless one is passed.
 */
import { useEffect, useRef, useState } from 'react'
import { Animated, View } from 'react-native'
import Svg, { Line, Path } from 'react-native-svg'
import { CHAT_SPARK_GLYPH } from '@/ui/icons/ownGlyphs'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useAppActive } from '@/ui/useAppActive'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { createSpark } from './sparkMotion'

const { clipActionBar, iconSize } = nativeVisualTokens

export type AiExplainGlyphProps = {
  size?: number
  /** The spark plays its idle animation. */
  active?: boolean
  disabled?: boolean
  /** A new number makes the spark perk up once. */
  perkNonce?: number
}

/**
 * Side of the square grid in which SPARK is measured. For a glyph drawn at 32, one grid unit is 32
 * / 256 = 0.125, so the spark's box is 9.5 wide and starts 18.75 from the left and 3.5 from the
 * top.
 */
const GRID = 256
/** The part of the grid that the spark takes. */
const SPARK = { left: 150, top: 28, side: 76 }

/** A speech bubble whose spark blinks and glances about while it waits to be used. */
export function AiExplainGlyph({
  size,
  active = false,
  disabled = false,
  perkNonce = 0,
}: AiExplainGlyphProps) {
  const light = useClipLightBackdrop()
  const side = size ?? (light ? clipActionBar.iconSize : iconSize.sideAction)
  const stroke = useThemeColor(light ? 'ink' : 'media-foreground')
  const sparkColor = useThemeColor(light ? 'action' : 'ai-spark') || stroke
  const { scale, opacity, turn } = useSpark({ active, disabled, perkNonce })
  const { bubblePath, line1, line2, sparkPath, strokeWidth, viewBox } = CHAT_SPARK_GLYPH
  const unit = side / GRID
  return (
    <View
      aria-hidden
      testID="ai-explain-glyph"
      style={{ width: side, height: side, pointerEvents: 'none' }}
    >
      <Svg
        width={side}
        height={side}
        viewBox={viewBox}
        fill="none"
        stroke={stroke}
        strokeWidth={strokeWidth}
        strokeLinecap="round"
      >
        <Path d={bubblePath} strokeLinejoin="round" />
        <Line {...line1} />
        <Line {...line2} />
      </Svg>
      <Animated.View
        style={{
          position: 'absolute',
          left: SPARK.left * unit,
          top: SPARK.top * unit,
          width: SPARK.side * unit,
          height: SPARK.side * unit,
          opacity,
          transform: [
            { scale },
            { rotate: turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '90deg'] }) },
          ],
        }}
      >
        <Svg
          width="100%"
          height="100%"
          viewBox={`${SPARK.left} ${SPARK.top} ${SPARK.side} ${SPARK.side}`}
        >
          <Path d={sparkPath} fill={sparkColor} />
        </Svg>
      </Animated.View>
    </View>
  )
}

function useSpark({ active, disabled, perkNonce }: Required<Omit<AiExplainGlyphProps, 'size'>>) {
  const reduced = useReducedMotion({ assumed: true })
  const appActive = useAppActive()
  const mayMove = !disabled && !reduced && appActive
  // Passed as an initialiser, so later renders keep the same spark and the animated values bound
  // to the view.
  const [spark] = useState(createSpark)

  useEffect(() => {
    if (!active || !mayMove) {
      spark.rest()
      return
    }
    // What startIdling returns becomes the effect's cleanup, run before the spark rests or idles
    // anew.
    return spark.startIdling()
  }, [active, mayMove, spark])

  // Starts at the first nonce, so mounting alone causes no perk.
  const seen = useRef(perkNonce)
  useEffect(() => {
    if (seen.current === perkNonce) return
    seen.current = perkNonce // used up, whether it can be shown now or not
    if (mayMove) spark.play('perk')
  }, [perkNonce, mayMove, spark])

  useEffect(() => () => spark.stop(), [spark])
  return spark.values
}
