import { useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { between, useAnimatedNumber } from '@/feed/cards/motion'
import { MEMORY_LADDER_MOTION as LADDER } from '@/learning/recall/memoryLadderMotion'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { ladderReading, type LadderProps } from './ladderTexts'
import { SingleSubjectFoxRing, type RingSize } from './SingleSubjectFoxRing'
import { useChargeSchedule } from './useChargeSchedule'

type ChargingRingProps = LadderProps & {
  ring: RingSize
  sparkDistance: number
  sparkSize?: number
  closedGlow: boolean
  /** Another one plays the charge again. */
  replayNonce: number
}

const FLASH = { duration: LADDER.chargeKickDelayMs }
const BURST = { duration: LADDER.burstDurationMs, easing: Easing.bezier(...LADDER.chargeEasing) }
const FADE = { duration: LADDER.chargeSweepMs }

/** The fox's ring, which pops from the old tier to the new one when a word rises. */
export function ChargingRing(props: ChargingRingProps) {
  const { outcome, ring, replayNonce } = props
  const { shownTier, relearn, graduated, advance: charging } = ladderReading(props)
  const chargeKey = [outcome?.fromTier, shownTier, outcome?.kind, replayNonce].join(':')
  const [chargedKey, setChargedKey] = useState('')
  const scale = useAnimatedNumber(LADDER.restScale)
  const discScale = useAnimatedNumber(LADDER.burstStartScale)
  const discOpacity = useAnimatedNumber(LADDER.burstEndOpacity)
  const discColor = useThemeColor(graduated ? 'memory-mastered' : 'action')

  useChargeSchedule({
    runKey: chargeKey,
    charging,
    gather() {
      scale.setValue(charging ? LADDER.popStartScale : LADDER.restScale)
      discScale.setValue(LADDER.burstStartScale)
      discOpacity.setValue(LADDER.burstEndOpacity)
    },
    pop(move) {
      setChargedKey(chargeKey)
      move.spring(
        scale,
        graduated ? LADDER.crownPeakScale : LADDER.popPeakScale,
        LADDER.popSpringIn,
      )
      move.time(discOpacity, LADDER.burstPeakOpacity, FLASH)
      move.time(discScale, LADDER.burstEndScale, BURST)
    },
    settle(move) {
      move.spring(scale, LADDER.restScale, LADDER.popSpringSettle)
      move.time(discOpacity, LADDER.burstEndOpacity, FADE)
    },
  })

  const isGathering = outcome && charging && chargedKey !== chargeKey
  const disc = {
    borderRadius: ring.size / 2,
    backgroundColor: discColor,
    opacity: discOpacity,
    transform: [{ scale: discScale }],
  }
  return (
    <View className="pointer-events-none items-center justify-center">
      {charging && <Animated.View style={[StyleSheet.absoluteFill, disc]} />}
      {charging &&
        LADDER.sparkAnglesRad.map((angle) => (
          <BurstSpark
            key={angle}
            {...{ angle, graduated, replayNonce }}
            active={charging}
            distance={props.sparkDistance}
            sparkSize={props.sparkSize}
          />
        ))}
      <Animated.View style={{ transform: [{ scale }] }}>
        <SingleSubjectFoxRing
          {...ring}
          tier={isGathering ? outcome.fromTier : shownTier}
          relearn={relearn}
          closedGlow={props.closedGlow}
        />
      </Animated.View>
    </View>
  )
}

type BurstSparkProps = {
  /** In radians, clockwise from the right. */
  angle: number
  distance: number
  active: boolean
  graduated: boolean
  sparkSize?: number
  replayNonce: number
}

function BurstSpark(props: BurstSparkProps) {
  const { angle, distance, sparkSize = LADDER.sparkSize } = props
  const travel = useAnimatedNumber(0)
  const opacity = useAnimatedNumber(0)
  const backgroundColor = useThemeColor(props.graduated ? 'onboarding-gold' : 'action')
  useChargeSchedule({
    runKey: props.replayNonce,
    charging: props.active,
    gather() {
      travel.setValue(0)
      opacity.setValue(0)
    },
    pop(move) {
      move.time(travel, 1, BURST)
      move.time(opacity, LADDER.visibleOpacity, FLASH)
    },
    settle: (move) => move.time(opacity, LADDER.burstEndOpacity, FADE),
  })
  const { sparkStartScale, sparkEndScaleShrink } = LADDER
  return (
    <Animated.View
      style={{
        position: 'absolute',
        width: sparkSize,
        height: sparkSize,
        borderRadius: sparkSize / 2,
        backgroundColor,
        opacity,
        transform: [
          { translateX: between(travel, 0, Math.cos(angle) * distance) },
          { translateY: between(travel, 0, Math.sin(angle) * distance) },
          { scale: between(travel, sparkStartScale, sparkStartScale - sparkEndScaleShrink) },
        ],
      }}
    />
  )
}
