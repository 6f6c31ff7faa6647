import { useState } from 'react'
import poster from '../../../assets/animations/streak-fire-poster.webp'
import fire from '../../../assets/animations/streak-fire.riv'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import { useAppActive } from '@/ui/useAppActive'
import { useReducedMotion } from '@/ui/useReducedMotion'

const PLAY_MS = 3467

/** Plays once for each time it is mounted. */
export function StreakFire({ size, animate = false }: { size: number; animate?: boolean }) {
  const [finished, setFinished] = useState(false)
  const isSeen = useAppActive()
  const reduced = useReducedMotion({ assumed: true })
  return (
    <RiveArtwork
      source={fire}
      poster={poster}
      playing={animate && isSeen && !reduced && !finished}
      durationMs={PLAY_MS}
      onFinish={() => setFinished(true)}
      style={{ width: size, height: size }}
    />
  )
}
