/*
 * Answers a cue id with a vibration, a sound and an event for observers, in this order. The two
 * switches live in one config for the whole module and mute their parts separately. The event is
 * built last, because it reports whether the sound really started.
 */
import { createListeners } from '@/lib/state/listeners'
import { appState } from '@/platform/app-state'
import { captureHaptics } from '@/ui/haptics'
import { playCueSound } from './cuePlayers'
import { ONBOARDING_CUES } from './cues'
import type { OnboardingCueId, OnboardingFeedbackCue } from './cues'

export type OnboardingFeedbackConfig = { soundEnabled: boolean; hapticsEnabled: boolean }

export type OnboardingFeedbackEvent = Omit<
  OnboardingFeedbackCue,
  'defaultScene' | 'gain' | 'playbackRate' | 'interruptGroup'
> & { id: OnboardingCueId; scene: string; soundPlayed: boolean; timestamp: number }

/** Ticks in a row differ a little, as taps on a real thing do. */
const TICK_RATES = [1, 1.012, 0.99]

const listeners = createListeners<[OnboardingFeedbackEvent]>()
let config: OnboardingFeedbackConfig = { soundEnabled: true, hapticsEnabled: true }
/**
 * Counts the ticks sent to a player and is not reset, so the sequence of rates goes on across
 * screens.
 */
let ticks = 0

/** Answers a touch with a sound and a vibration. `scene` names the moment, for observers only. */
export function triggerOnboardingFeedback(id: OnboardingCueId, scene?: string): void {
  // Outside the active state nothing happens at all, and observers hear nothing.
  if (appState.current() !== 'active') return
  const cue: OnboardingFeedbackCue = ONBOARDING_CUES[id]
  if (config.hapticsEnabled && cue.hapticKind) {
    captureHaptics().emit(cue.hapticKind, `onboarding:${id}`)
  }
  const soundPlayed = config.soundEnabled && sound(id, cue)
  // Without observers the event is not even built.
  if (listeners.size === 0) return
  const event = describe(id, cue, { scene: scene ?? cue.defaultScene, soundPlayed })
  listeners.notify(event)
}

export const getOnboardingFeedbackConfig = (): OnboardingFeedbackConfig => config

export function setOnboardingFeedbackConfig(change: Partial<OnboardingFeedbackConfig>): void {
  // A new object each time, so a config that was read earlier does not change afterwards.
  config = { ...config, ...change }
}

export const subscribeOnboardingFeedback = listeners.subscribe

function sound(id: OnboardingCueId, cue: OnboardingFeedbackCue): boolean {
  if (!cue.file) return false
  // The rates go round: the fourth tick has index 3 % 3 = 0 and sounds like the first.
  const rate = id === 'tick' ? TICK_RATES[ticks++ % TICK_RATES.length]! : cue.playbackRate
  return playCueSound(cue.file, { gain: cue.gain, rate, group: cue.interruptGroup })
}

function describe(
  id: OnboardingCueId,
  {
    tier,
    file,
    durationMs,
    peakDb,
    hapticKind,
    hapticIos,
    hapticAndroid,
    ahapFile,
  }: OnboardingFeedbackCue,
  { scene, soundPlayed }: { scene: string; soundPlayed: boolean },
): OnboardingFeedbackEvent {
  // Observers learn what was allowed to be felt, so a muted cue does not report its own haptic
  // kind.
  const haptic = config.hapticsEnabled
    ? { hapticKind, hapticIos, hapticAndroid }
    : { hapticKind: null, hapticIos: 'Muted', hapticAndroid: 'Muted' }
  const timestamp = Date.now()
  return { id, tier, scene, file, durationMs, peakDb, ...haptic, ahapFile, soundPlayed, timestamp }
}
