import { createContext, use, useState } from 'react'
import type { ReactNode } from 'react'
import { useFrameLoop } from '@/onboarding/shared/useFrameLoop'
import { useReducedMotion } from '@/ui/useReducedMotion'

/** Every scene has something to show at this moment. */
const STILL_PHASE = 0.2

const PhaseContext = createContext(STILL_PHASE)

/** Climbs from 0 to just below 1 once in a period, and starts again. */
export function usePulsePhase(active: boolean, periodMs: number): number {
  const isStill = useReducedMotion({ assumed: false })
  const [phase, setPhase] = useState(STILL_PHASE)
  useFrameLoop(
    active && !isStill,
    (elapsedMs) => setPhase((elapsedMs % periodMs) / periodMs),
    periodMs,
  )
  return isStill ? STILL_PHASE : phase
}

type PulseProps = { active?: boolean; periodMs: number; children: ReactNode }

/** The clock of a scene. Of its children, only those that ask for the phase are drawn every frame. */
export function Pulse({ active = true, periodMs, children }: PulseProps) {
  return <PhaseContext value={usePulsePhase(active, periodMs)}>{children}</PhaseContext>
}

export const usePhase = (): number => use(PhaseContext)

/** The current part of the period, which is divided into `steps` equal ones. */
export const usePhaseStep = (steps: number): number => Math.floor(usePhase() * steps) % steps

/** One whole swing in a period, between -1 and 1. */
export const swing = (phase: number): number => Math.sin(2 * Math.PI * phase)
