/*
 * Draws the things the fox holds or has around it. Each thing is drawn around the origin of a
 * frame that is placed on the canvas, so one transform moves or tilts all of its shapes. The
 * tablet follows the pose's cycle values, and the books, pencil and sparkles follow its elapsed
 * seconds. The film card takes no pose: its caller hands it a finished transform.
 */
import { Circle, Ellipse, G, Path, Rect } from 'react-native-svg'
import { frameAt } from './rig'
import type { FoxPartProps } from './rig'
import type { FoxColors } from './useFoxColors'

const { sin, cos, abs } = Math

/** A rounded rectangle around the origin of its frame. */
const box = (width: number, height: number, rx: number) => ({
  x: -width / 2,
  y: -height / 2,
  width,
  height,
  rx,
})

/** Seen from its back. The stylus taps behind it while the fox looks down. */
export function Tablet({ pose: { lookingAtTablet: down, stylusTap: tap }, colors }: FoxPartProps) {
  // Together the two weights make 1 and blend two postures: the tilt goes from -1 degree looking
  // up to -3.5 looking down, and the stylus from y -60 to -50 before its taps. The absolute value
  // of the tap lowers the stylus at both ends of its sideways swing.
  const up = 1 - down
  return (
    <G transform={frameAt(302, 474, -3.5 * down - up)}>
      <G transform={frameAt(40 + 6 * tap, -54 + 4 * down - 6 * up + 3 * abs(tap), 28)}>
        <Rect {...box(12, 54, 6)} fill={colors.sheet} stroke={colors.rule} strokeWidth={2} />
        <Rect {...box(12, 16, 6)} y={-27} fill={colors.action} />
      </G>
      <Rect {...box(172, 126, 18)} fill={colors.tabletRim} />
      <Rect {...box(168, 120, 16)} fill={colors.tabletShell} />
      <G transform={frameAt(-63, -41)}>
        <Rect {...box(18, 18, 6)} fill={colors.camera} />
        <Circle r={5} fill={colors.lens} />
        <Circle cx={-1.6} cy={-1.6} r={1.8} fill={colors.rule} fillOpacity={0.6} />
      </G>
      <G fill={colors.emblem} opacity={0.85}>
        <Ellipse cy={2} rx={11} ry={9} />
        <Path d="M-11 1 L-11 -14 L-1 -5 Z M11 1 L11 -14 L1 -5 Z" />
      </G>
    </G>
  )
}

/**
 * Centers of the holes in the card's own frame. They reach 41 units up and down, inside the 52 of
 * the taller card.
 */
const CORNERS = [
  [-52, -36],
  [52, -36],
  [-52, 36],
  [52, 36],
] as const

type FilmCardProps = { colors: FoxColors; transform: string; sprockets?: boolean }

export function FilmCard({ colors, transform, sprockets = false }: FilmCardProps) {
  // The arrow grows with the card, so the two heights belong together.
  const [height, halfArrow] = sprockets ? [104, 24] : [100, 22]
  return (
    <G transform={transform}>
      <Rect
        {...box(144, height, 22)}
        fill={colors.action}
        stroke={colors.cardRim}
        strokeWidth={5}
      />
      {sprockets &&
        CORNERS.map(([x, y]) => (
          <Rect
            key={`${x} ${y}`}
            {...box(14, 10, 3)}
            transform={frameAt(x, y)}
            fill={colors.cardRim}
            fillOpacity={0.35}
          />
        ))}
      <Path d={`M-17 ${-halfArrow} L27 0 L-17 ${halfArrow} Z`} fill={colors.canvas} />
    </G>
  )
}

export function Books({ pose, colors }: FoxPartProps) {
  // A `y` given after this spread, or after a box, replaces the centered one and is the top edge.
  // The first book thus runs from -42 to -12 and the second, starting at -16, covers its last 4
  // units.
  const highlight = { ...box(96, 5, 2.5), fill: colors.canvas, fillOpacity: 0.35 }
  return (
    <G transform={frameAt(274, 486 + 3 * sin(2.2 * pose.elapsed), -5)}>
      <Rect {...box(136, 30, 9)} y={-42} fill={colors.success} />
      <Rect {...highlight} y={-33} />
      <Rect {...box(142, 32, 9)} y={-16} fill={colors.action} />
      <Rect {...highlight} y={-6} />
      <Rect {...box(134, 26, 8)} y={13} fill={colors.warning} />
    </G>
  )
}

/**
 * Swings against the books: when the sine is 1 it is at its highest, y 398, and they are at their
 * lowest, y 489.
 */
export function Pencil({ pose, colors }: FoxPartProps) {
  return (
    <G transform={frameAt(432, 404 - 6 * sin(2.2 * pose.elapsed), 22)}>
      <Rect {...box(14, 68, 2)} y={-58} fill={colors.warning} />
      <Path d="M-7 -57 L0 -78 L7 -57 Z" fill={colors.sheet} />
      <Path d="M-3 -69 L0 -78 L3 -69 Z" fill={colors.outline} />
      <Rect {...box(14, 14, 4)} y={8} fill={colors.action} />
    </G>
  )
}

export function Sparkles({ pose, colors }: FoxPartProps) {
  // Sine and cosine of one beat make one star brightest just as the other is faintest, between
  // opacities 1 and 0.6.
  const beat = 5 * pose.elapsed
  return (
    <>
      <Path
        d={star(20, 6)}
        transform={frameAt(122, 376)}
        fill={colors.warning}
        fillOpacity={0.6 + 0.4 * abs(sin(beat))}
      />
      <Path
        d={star(17, 5)}
        transform={frameAt(476, 365)}
        fill={colors.action}
        fillOpacity={0.6 + 0.4 * abs(cos(beat))}
      />
    </>
  )
}

/**
 * Tips lie on the axes and waists on the diagonals: star(20, 6) goes from 0 -20 to 6 -6 to 20 0. A
 * waist under half the tip keeps the sides bent inwards.
 */
const star = (tip: number, waist: number) =>
  `M0 ${-tip} L${waist} ${-waist} L${tip} 0 L${waist} ${waist} L0 ${tip} L${-waist} ${waist} L${-tip} 0 L${-waist} ${-waist} Z`
