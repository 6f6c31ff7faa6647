import { View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { MEMORY_CHARGE_FOX_ARTWORK as FOX } from '@/learning/recall/memoryChargeFoxArtwork'
import { MEMORY_LADDER_MOTION as LADDER } from '@/learning/recall/memoryLadderMotion'
import { MEMORY_LADDER_TIERS, type MemoryTier } from '@/learning/recall/memoryTier'
import { Image } from '@/platform/image'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { TOP_TIER } from './ladderTexts'

export type RingSize = { size: number; strokeWidth: number; foxSize: number }

type SingleSubjectFoxRingProps = RingSize & {
  tier: MemoryTier
  relearn?: boolean
  /** At the top tier the four arcs close into one circle. */
  closedGlow?: boolean
}

const LOOKS = {
  0: { color: 'action', fox: FOX.attentiveGray },
  1: { color: 'action', fox: FOX.attentiveLit },
  2: { color: 'memory-consolidating', fox: FOX.happyLit },
  3: { color: 'memory-solid', fox: FOX.happyLit },
  4: { color: 'memory-mastered', fox: FOX.crownedLit },
} as const

export const ringSizeOf = (place: 'hero' | 'compact' | 'header' | 'completion' | 'topLeft') => ({
  size: LADDER[`${place}RingSize`],
  strokeWidth: LADDER[`${place}RingStroke`],
  foxSize: LADDER[`${place}FoxSize`],
})

/** The fox in a ring of four arcs, lit up to the tier. */
export function SingleSubjectFoxRing(props: SingleSubjectFoxRingProps) {
  const { tier, size, strokeWidth, foxSize, relearn = false, closedGlow = false } = props
  const lit = useThemeColor(relearn ? 'danger' : LOOKS[tier].color)
  const unlit = useThemeColor('rule')
  const centre = size / 2
  const radius = (size - strokeWidth) / 2
  const line = { fill: 'none', strokeWidth, strokeLinecap: 'round' } as const
  return (
    <View
      className="pointer-events-none items-center justify-center"
      style={{ width: size, height: size }}
    >
      <Svg width={size} height={size}>
        {closedGlow && tier === TOP_TIER && !relearn ? (
          <Circle {...line} cx={centre} cy={centre} r={radius} stroke={lit} />
        ) : (
          MEMORY_LADDER_TIERS.map((rung) => (
            <Path
              key={rung}
              {...line}
              d={arcOf(rung, { centre, radius })}
              stroke={rung <= tier ? lit : unlit}
            />
          ))
        )}
      </Svg>
      <Image
        source={LOOKS[tier].fox}
        fit="contain"
        style={{ position: 'absolute', width: foxSize, height: foxSize }}
      />
    </View>
  )
}

/** The rungs follow each other clockwise from the top. */
function arcOf(rung: number, { centre, radius }: { centre: number; radius: number }): string {
  const pointAt = (degrees: number) => {
    const angle = (degrees * Math.PI) / 180
    return `${centre + radius * Math.sin(angle)} ${centre - radius * Math.cos(angle)}`
  }
  const gap = LADDER.heroArcGapDeg / 2
  return `M ${pointAt((rung - 1) * 90 + gap)} A ${radius} ${radius} 0 0 1 ${pointAt(rung * 90 - gap)}`
}
