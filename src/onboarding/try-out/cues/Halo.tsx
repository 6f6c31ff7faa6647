/*
 * Paints an absolutely placed box that follows the phase of the cue around it, so both move in
 * step.
 */
import { Animated } from 'react-native'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { LIVE_TRIAL_LAYOUT as LAYOUT } from '../liveTrialLayout'
import { haloStyle } from './cueMotion'
import type { CuePhase } from './cueMotion'

/**
 * `reach` is the overhang per side: 4 gives an inset of -4, and -2 shrinks the halo.
 */
type HaloProps = { phase: CuePhase; radius: number; reach?: number; growth?: number }

/** Breathes behind what follows it in its parent. */
export function Halo({ phase, radius, reach = 4, growth = LAYOUT.haloScaleDelta }: HaloProps) {
  const backgroundColor = useThemeColor('action')
  return (
    <Animated.View
      style={[
        { position: 'absolute', inset: -reach, borderRadius: radius, backgroundColor },
        haloStyle(phase, growth),
      ]}
    />
  )
}
