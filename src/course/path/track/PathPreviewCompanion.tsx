import { useEffect, useEffectEvent, useState } from 'react'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { PathPreviewScene } from './pathPreviewScenes'

type PathPreviewCompanionProps = {
  scene: PathPreviewScene
  sectionId: string
  /** It is in view, and the list is at rest. */
  active: boolean
  /** Every node of its unit is done. */
  complete: boolean
  /** Returns true only the first time. */
  claimPlayback: (sectionId: string) => boolean
}

const { cell, preview } = COURSE_PATH_LAYOUT.companion

/** The fox beside the track, which comes to life when the learner stops near it. */
export function PathPreviewCompanion(props: PathPreviewCompanionProps) {
  const { scene, sectionId, active, complete, claimPlayback } = props
  const [status, setStatus] = useState<'waiting' | 'playing' | 'finished'>('waiting')
  const isOver = useReducedMotion({ assumed: false }) || complete || status === 'finished'
  const eligible = active && !isOver
  const playsOnce = scene.durationMs !== undefined
  if (status === 'playing' && !eligible) setStatus(playsOnce ? 'finished' : 'waiting')

  const start = useEffectEvent(() =>
    setStatus(!playsOnce || claimPlayback(sectionId) ? 'playing' : 'finished'),
  )
  useEffect(() => {
    if (!eligible || status !== 'waiting') return
    const timer = setTimeout(() => start(), preview.scrollQuietMs)
    return () => clearTimeout(timer)
  }, [eligible, status])

  return (
    <RiveArtwork
      testID={`path-preview-companion-${sectionId}`}
      source={scene.source}
      poster={isOver ? scene.poster : (scene.still ?? scene.poster)}
      playing={status === 'playing'}
      durationMs={scene.durationMs}
      onFinish={playsOnce ? () => setStatus('finished') : undefined}
      style={{ width: cell, height: cell }}
    />
  )
}
