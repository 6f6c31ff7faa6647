import { useEffect, useLayoutEffect, useState } from 'react'
import { appState } from '@/platform/app-state'
import { haptics } from '@/platform/haptics'
import type { HapticPattern } from '@/platform/haptics/contract'

export type HapticKind = 'press' | 'selection' | 'action' | 'boundary' | 'success' | 'reject'

export type HapticEmitter = {
  /** Tells whether anything is felt. The key names the control or the gesture. */
  emit(kind: HapticKind, key?: string): boolean
}

export type HapticScope = { capture(): HapticEmitter }

/**
 * The shortest time between two of a kind. Without a `sharedKey`, each caller's key has its own
 * gap.
 */
const GAPS: Record<HapticKind, { sharedKey?: string; ms: number }> = {
  press: { ms: 60 },
  selection: { ms: 60 },
  action: { ms: 60 },
  reject: { ms: 60 },
  boundary: { sharedKey: 'boundary', ms: 200 },
  success: { sharedKey: 'success', ms: 1000 },
}
const LONGEST_MEMORY_MS = 2000

const lastPlayed = new Map<string, number>()
let generation = 0

/**
 * Captures the moment of a gesture. What it emits later is felt only if the learner is still
 * there: same route, application in front, and `isCurrent` says so.
 */
export function captureHaptics(isCurrent: () => boolean = () => true): HapticEmitter {
  const capturedGeneration = generation
  const capturedActive = isActive()
  const used = new Set<string>()
  return {
    emit(kind, key = kind) {
      if (!capturedActive || generation !== capturedGeneration) return false
      if (!isCurrent() || !isActive()) return false
      if (used.has(key)) return false
      used.add(key) // even when the gap silences it: one gesture never gets a second try
      return passesGap(kind, key) && play(kind)
    },
  }
}

/** Silences everything that was captured so far. */
export function cancelHaptics(): void {
  generation += 1
}

/** Feedback for a component: silent once `live` or the reset key has changed, and after it has gone. */
export function useHapticScope(live = true, resetKey?: unknown): HapticScope {
  const [{ scope, revise }] = useState(createScope)
  useLayoutEffect(() => {
    revise(live)
    return () => revise(false)
  }, [revise, live, resetKey])
  return scope
}

function createScope() {
  let isLive = false
  let revision = 0
  const scope: HapticScope = {
    capture() {
      const captured = revision
      return captureHaptics(() => isLive && revision === captured)
    },
  }
  const revise = (live: boolean) => {
    isLive = live
    revision += 1
  }
  return { scope, revise }
}

/** Called once, where the learner's routes are known: no feedback outlives a change of route or of the application's state. */
export function useHapticLifecycle(routeKey: string): void {
  useEffect(cancelHaptics, [routeKey])
  useEffect(() => {
    const stop = appState.subscribe(cancelHaptics)
    return () => {
      stop()
      cancelHaptics()
    }
  }, [])
}

/** Fires when an edge is reached, and not again before it was left. */
export function createBoundaryFeedback() {
  let last: string | null = null
  return {
    enter(edge: string | null, onReached: () => void): void {
      const previous = last
      last = edge
      if (edge !== null && edge !== previous) onReached()
    },
    reset(): void {
      last = null
    },
  }
}

const isActive = () => appState.current() === 'active'

function passesGap(kind: HapticKind, key: string): boolean {
  const { sharedKey = key, ms } = GAPS[kind]
  const now = Date.now()
  if (now - (lastPlayed.get(sharedKey) ?? -Infinity) < ms) return false
  lastPlayed.set(sharedKey, now)
  for (const [other, at] of lastPlayed) {
    if (now - at > LONGEST_MEMORY_MS) lastPlayed.delete(other)
  }
  return true
}

function play(kind: HapticKind): boolean {
  try {
    haptics.play(patternFor(kind, haptics.apiLevel())).catch(() => {})
    return true
  } catch {
    return false
  }
}

function patternFor(kind: HapticKind, apiLevel: number): HapticPattern {
  if (apiLevel < 30 && (kind === 'success' || kind === 'reject')) return 'LONG_PRESS'
  if (apiLevel < 34 && kind === 'selection') return 'CLOCK_TICK'
  return PATTERNS[kind]
}

const PATTERNS: Record<HapticKind, HapticPattern> = {
  press: 'KEYBOARD_TAP',
  selection: 'SEGMENT_TICK',
  action: 'CONTEXT_CLICK',
  boundary: 'LONG_PRESS',
  success: 'CONFIRM',
  reject: 'REJECT',
}
