/*
 * Draws a soft shadow as SVG so that it looks the same everywhere. The box's outline is divided
 * into four straight edges with linear gradients and four corners with radial ones, all using one
 * fade profile. RoundedGradientShadow takes plain numbers and a colour; GradientShadow reads these
 * from the theme and the tokens for the message input. The shadow also fills the inside of the
 * box, so the box itself has to be rendered after it.
 */
import { Fragment, memo, useId } from 'react'
import { PixelRatio, View } from 'react-native'
import Svg, {
  Circle,
  ClipPath,
  Defs,
  G,
  LinearGradient,
  Polygon,
  RadialGradient,
  Rect,
  Stop,
} from 'react-native-svg'
import { useThemeColor, useThemeValue } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { roundedShadowStops, shadowOpacity } from './roundedShadowStops'
import type { ShadowStop } from './roundedShadowStops'

export type ShadowGeometry = {
  /** The whole width of the fade; half of it lies inside the box. */
  extent: number
  /**
   * Moves the finished drawing down without changing its size.
   */
  offsetY: number
  /**
   * Shares of the extent, from 0 at the inner end to 1 at the outer end. They pair up by index
   * with alphas, and a position without an alpha counts as 0.
   */
  positions: readonly number[]
  alphas: readonly number[]
  /**
   * The opacity at a share of 1, in steps of 255. A byte of 26 at a share of 0.5 gives 13 / 255.
   */
  alphaByte: number
}

export type RoundedGradientShadowProps = {
  width: number
  height: number
  corner: number
  color: string
  geometry: ShadowGeometry
}

/** The platforms' own shadows differ from device to device; this one is drawn. */
export const RoundedGradientShadow = memo(function RoundedGradientShadow({
  width: w,
  height: h,
  corner,
  color,
  geometry: { extent, offsetY, positions, alphas, alphaByte },
}: RoundedGradientShadowProps) {
  // Gradients are found by their id across the whole page, so each shadow needs its own.
  const id = useId().replace(/[^a-zA-Z0-9]/g, '')
  // Must stay below the hook, which has to run on every render.
  if (w === 0 || h === 0) return null

  const e = extent / 2
  const density = PixelRatio.get()
  // Half the shorter side is the limit, or opposite arcs would overlap: a box 50 high gets at most
  // 25. The radius is then cut to whole device pixels, so 14 at a density of 2.75 is 38 pixels,
  // about 13.82.
  const r = Math.floor(Math.min(corner, w / 2, h / 2) * density) / density
  const edgeStops = positions.map((offset, index) => ({
    offset,
    opacity: shadowOpacity(alphaByte, alphas[index] ?? 0),
  }))
  // A corner's gradient starts at the centre of its arc, not at the inner end of the fade, so the
  // stops are shifted to keep the profile equal on both sides of a seam.
  const cornerStops = roundedShadowStops(r, e, positions, alphas, alphaByte)
  // Each gradient runs from `e` inside the box to `e` outside. The shape adds the middle of the
  // box to these points, so the four edges together also fill the inside.
  const edges = [
    {
      from: [0, e],
      to: [0, -e],
      points: [
        [r, r],
        [r, -e],
        [w - r, -e],
        [w - r, r],
      ],
    },
    {
      from: [w - e, 0],
      to: [w + e, 0],
      points: [
        [w - r, r],
        [w + e, r],
        [w + e, h - r],
        [w - r, h - r],
      ],
    },
    {
      from: [0, h - e],
      to: [0, h + e],
      points: [
        [w - r, h - r],
        [w - r, h + e],
        [r, h + e],
        [r, h - r],
      ],
    },
    {
      from: [e, 0],
      to: [-e, 0],
      points: [
        [r, h - r],
        [-e, h - r],
        [-e, r],
        [r, r],
      ],
    },
  ]
  // x and y are the top left of a square with side r + e, which clips the full circle to its outer
  // quarter. With w 208, r 14 and e 25, the top right one spans 194 to 233, which is w + e.
  const corners = [
    { cx: r, cy: r, x: -e, y: -e },
    { cx: w - r, cy: r, x: w - r, y: -e },
    { cx: w - r, cy: h - r, x: w - r, y: h - r },
    { cx: r, cy: h - r, x: -e, y: h - r },
  ]
  // The drawing is larger than the box by `e` on each side. It is placed at -e and its content
  // moved back by `e`, so that 0, 0 is the box's own corner. Being absolute, it takes no room in
  // the layout.
  return (
    <View
      aria-hidden
      style={{
        position: 'absolute',
        left: -e,
        top: offsetY - e,
        width: w + extent,
        height: h + extent,
        pointerEvents: 'none',
      }}
    >
      <Svg width={w + extent} height={h + extent}>
        <G transform={`translate(${e}, ${e})`}>
          {edges.map(({ from, to, points }, index) => (
            <Fragment key={`edge${index}`}>
              <Defs>
                <LinearGradient
                  id={`${id}edge${index}`}
                  gradientUnits="userSpaceOnUse"
                  x1={from[0]}
                  y1={from[1]}
                  x2={to[0]}
                  y2={to[1]}
                >
                  {drawStops(edgeStops, color)}
                </LinearGradient>
              </Defs>
              <Polygon
                points={[[w / 2, h / 2], ...points].join(' ')}
                fill={`url(#${id}edge${index})`}
              />
            </Fragment>
          ))}
          {corners.map(({ cx, cy, x, y }, index) => (
            <Fragment key={`corner${index}`}>
              <Defs>
                <RadialGradient
                  id={`${id}corner${index}`}
                  gradientUnits="userSpaceOnUse"
                  cx={cx}
                  cy={cy}
                  r={r + e}
                >
                  {drawStops(cornerStops, color)}
                </RadialGradient>
                <ClipPath id={`${id}clip${index}`}>
                  <Rect x={x} y={y} width={r + e} height={r + e} />
                </ClipPath>
              </Defs>
              <Circle
                cx={cx}
                cy={cy}
                r={r + e}
                fill={`url(#${id}corner${index})`}
                clipPath={`url(#${id}clip${index})`}
              />
            </Fragment>
          ))}
        </G>
      </Svg>
    </View>
  )
})

/**
 * Only the opacity varies along a gradient. The colour stays the same, so the fade doesn't pass
 * through grey.
 */
const drawStops = (stops: readonly ShadowStop[], color: string) =>
  stops.map(({ offset, opacity }, index) => (
    <Stop key={index} offset={offset} stopColor={color} stopOpacity={opacity} />
  ))

/** Under the assistant's message input, a pill that becomes a box as it grows. */
export function GradientShadow({
  width,
  height,
  expanded,
}: {
  width: number
  height: number
  expanded: boolean
}) {
  const color = useThemeColor('conversation-input-shadow')
  const corner = useThemeValue(
    expanded ? '--radius-conversation-input-expanded' : '--radius-conversation-input',
  )
  // The radius is used in arithmetic, so a value that is text or undefined can't be drawn. All
  // hooks have run by this point.
  if (typeof corner !== 'number' || color === '') return null
  // Passed on without a copy, since memo compares props by identity and a new object would cause a
  // redraw on each render.
  const geometry = nativeVisualTokens.contextualChat.inputShadow
  return <RoundedGradientShadow {...{ width, height, corner, color, geometry }} />
}
