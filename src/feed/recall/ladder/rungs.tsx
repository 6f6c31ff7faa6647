import { Animated, View } from 'react-native'
import { useAnimatedNumber } from '@/feed/cards/motion'
import { MEMORY_LADDER_MOTION as LADDER } from '@/learning/recall/memoryLadderMotion'
import { MEMORY_LADDER_TIERS, type MemoryTier } from '@/learning/recall/memoryTier'
import { SOLID_TIER } from './ladderTexts'
import { useChargeSchedule } from './useChargeSchedule'

type RungsProps = { tier: MemoryTier; relearn?: boolean }

/** Four bars of rising height. On an advance, the highest lit one pops. */
export function MemorySignalBars(props: RungsProps & { animateAdvance?: boolean }) {
  const { tier, animateAdvance = false } = props
  const pops = animateAdvance && tier >= 1
  const scaleY = useAnimatedNumber(LADDER.restScale)
  useChargeSchedule({
    runKey: tier,
    charging: pops,
    popDelayMs: LADDER.chargeKickDelayMs,
    gather: () => scaleY.setValue(pops ? LADDER.popStartScale : LADDER.restScale),
    pop: (move) => move.spring(scaleY, LADDER.popPeakScale, LADDER.popSpringIn),
    settle: (move) => move.spring(scaleY, LADDER.restScale, LADDER.popSpringSettle),
  })
  return (
    <View className="pointer-events-none flex-row items-end" style={{ gap: LADDER.signalBarGap }}>
      {MEMORY_LADDER_TIERS.map((rung) => (
        <Animated.View
          key={rung}
          style={rung === tier && { transformOrigin: 'bottom', transform: [{ scaleY }] }}
        >
          <View
            className={rungColor(rung, props)}
            style={{
              width: LADDER.signalBarWidth,
              height: LADDER.signalBarHeights[rung - 1],
              borderRadius: LADDER.signalBarRadius,
            }}
          />
        </Animated.View>
      ))}
    </View>
  )
}

export function MemorySegmentTrack(props: RungsProps & { compact?: boolean }) {
  const kind = props.compact ? 'inlineTrack' : 'track'
  const segment = {
    width: LADDER[`${kind}SegmentWidth`],
    height: LADDER[`${kind}SegmentHeight`],
    borderRadius: LADDER.trackSegmentRadius,
  }
  return (
    <View
      className="pointer-events-none flex-row items-center"
      style={{ gap: LADDER[`${kind}SegmentGap`] }}
    >
      {MEMORY_LADDER_TIERS.map((rung) => (
        <View key={rung} className={rungColor(rung, props)} style={segment} />
      ))}
    </View>
  )
}

function rungColor(rung: number, { tier, relearn }: RungsProps): string {
  if (rung > tier) return 'bg-rule'
  if (relearn) return 'bg-danger'
  return tier >= SOLID_TIER ? 'bg-known' : 'bg-action'
}
