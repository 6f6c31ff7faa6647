import { useMemo, useState } from 'react'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { accountOwner } from '@/lib/query/accountSession'
import { useResourceEdit } from '@/lib/settings/useResourceEdit'
import { playbackPreference, savePreference } from './playbackPreferences'
import {
  boundRate,
  boundTarget,
  DEFAULT_SPEED,
  resolveSpeed,
  type SpeedPreference,
} from './playbackSpeed'
import { estimateSpeechRate } from './speechRate'

export type PlaybackSpeed = ReturnType<typeof usePlaybackSpeed>

type PlaybackSpeedInputs = {
  /** The account id, or "guest". */
  owner: string
  clipId: string
  active: boolean
  transcript?: ClipTranscript
  startMs?: number
  endMs?: number
}

/** How fast a clip plays. A rate that was chosen by hand lasts until the learner leaves the clip. */
export function usePlaybackSpeed(inputs: PlaybackSpeedInputs) {
  const { owner, clipId, active, transcript, startMs, endMs } = inputs
  const [setting] = useState(() => (accountOwner() ? playbackPreference() : null))
  const preference = useResourceEdit(setting, DEFAULT_SPEED)

  const visit = `${owner}:${clipId}:${active}`
  const [manual, setManual] = useState({ visit, rate: 1 })
  if (manual.visit !== visit) setManual({ visit, rate: 1 })

  const speechRate = useMemo(
    () => estimateSpeechRate(transcript, startMs, endMs),
    [transcript, startMs, endMs],
  )
  const change = (part: Partial<SpeedPreference>) =>
    savePreference(() => preference.set({ ...preference.current(), ...part }))

  return {
    ...resolveSpeed(preference.value, manual.rate, speechRate),
    ...preference.value,
    manual: manual.rate,
    persistenceError: preference.error !== null,
    setMode: (mode: SpeedPreference['mode']) => change({ mode }),
    setTarget: (target: number) => change({ mode: 'uniform', target: boundTarget(target) }),
    setManual(rate: number): void {
      setManual({ visit, rate: boundRate(rate) })
      change({ mode: 'manual' })
    },
  }
}
