/*
 * Fires real cues against simulated app state, audio and haptics, and reads back what was played
 * and what observers were told. The observers are registered once for all tests, and the shared
 * state is put back after each. The last test reads the packaged sound files themselves and
 * compares them with the numbers in the cues.
 */
import { readFileSync } from 'node:fs'
import { afterEach, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { audio, cuePlayers } from '@/platform/audio/index.node'
import { playedHaptics, simulateHaptics } from '@/platform/haptics/index.node'
import { releaseOnboardingAudio, warmOnboardingAudio } from './cuePlayers'
import { ONBOARDING_CUES } from './cues'
import {
  setOnboardingFeedbackConfig,
  subscribeOnboardingFeedback,
  triggerOnboardingFeedback as fire,
} from './onboardingFeedback'
import type { OnboardingFeedbackEvent } from './onboardingFeedback'

const events: OnboardingFeedbackEvent[] = []
// Registered before the observer that collects, so the tests that read events also show that a
// failure here does not stop the next one.
subscribeOnboardingFeedback(() => {
  throw new Error('An observer that fails disturbs nobody')
})
subscribeOnboardingFeedback((event) => void events.push(event))

// The count of ticks is not put back. The test of the rates expects to start at 1, so no test
// before it may fire a tick.
afterEach(() => {
  releaseOnboardingAudio()
  simulateAppState('active')
  simulateHaptics({})
  setOnboardingFeedbackConfig({ soundEnabled: true, hapticsEnabled: true })
  events.length = 0
})

const sounding = () =>
  cuePlayers
    .filter((player) => player.isSounding)
    .map(({ uri }) => /onboarding_(\w+)\.wav/.exec(uri)?.[1])

it('varies ticks in a row on the player that was warmed', () => {
  warmOnboardingAudio()
  expect(sounding()).toEqual([])
  for (const id of ['tick', 'tick', 'tick_soft', 'tick', 'tick'] as const) fire(id)
  expect(cuePlayers).toHaveLength(2)
  // The soft tick has its own rate and does not advance the sequence, so the tick after it gets
  // 0.99.
  expect(cuePlayers[0]?.played.map(({ rate, volume }) => [rate, volume])).toEqual([
    [1, 1],
    [1.012, 1],
    [0.975, 0.65],
    [0.99, 1],
    [1, 1],
  ])
})

it('interrupts a sound of the same group only', () => {
  for (const id of ['tick', 'aha_unlock', 'commit', 'card_flick'] as const) fire(id)
  // Only the tick is gone: commit shares its group 'ui'.
  expect(sounding()).toEqual(['aha_unlock', 'commit', 'card_flick'])
})

it('lets go of its players in the background, is silent there, and plays again afterwards', () => {
  fire('commit')
  simulateAppState('background')
  fire('commit')
  // The second commit came in the background, so it reached no observer either.
  expect([cuePlayers.length, events.length]).toEqual([0, 1])
  simulateAppState('active')
  fire('commit')
  expect(sounding()).toEqual(['commit'])
})

it('follows its two switches apart', () => {
  setOnboardingFeedbackConfig({ soundEnabled: false })
  fire('card_gather', 'a scene')
  expect([sounding(), playedHaptics]).toEqual([[], ['LONG_PRESS']])
  setOnboardingFeedbackConfig({ soundEnabled: true, hapticsEnabled: false })
  fire('card_fan')
  expect([sounding(), playedHaptics]).toEqual([['card_fan'], ['LONG_PRESS']])
  expect(events).toMatchObject([
    { scene: 'a scene', soundPlayed: false, hapticKind: 'boundary' },
    { soundPlayed: true, hapticKind: null, hapticIos: 'Muted', hapticAndroid: 'Muted' },
  ])
})

it('tells its observers when there was no player, and tries again the next time', () => {
  vi.spyOn(audio, 'createCuePlayer').mockImplementationOnce(() => {
    throw new Error('No audio')
  })
  fire('commit')
  fire('commit')
  expect(events.map((event) => event.soundPlayed)).toEqual([false, true])
})

it.each(Object.values(ONBOARDING_CUES).filter((cue) => cue.file !== null))(
  'packages $file as long and as loud as its cue says',
  ({ file, durationMs, peakDb, gain }) => {
    const wave = readFileSync(`assets/onboarding-audio/${file}`)
    // The samples start after a header of 44 bytes. They are copied first, since the buffer behind
    // a subarray would still contain the header.
    const samples = new Int16Array(Uint8Array.from(wave.subarray(44)).buffer)
    const peak = Math.max(...Array.from(samples, Math.abs)) / 32_767
    expect((samples.length / wave.readUInt32LE(24)) * 1000).toBeCloseTo(durationMs, 0)
    // For commit, -13 dB means a peak of about 0.22 of full scale.
    expect(20 * Math.log10(peak * gain)).toBeCloseTo(peakDb, 1)
  },
)
