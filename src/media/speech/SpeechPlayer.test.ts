/*
 * Drives speech players through the Node implementations of audio, device speech and app state,
 * with a local application behind them. The cases start a player, send requests and then act as
 * the platform by calling `onEnded` or `onDone`. Results are read from the current sounds and
 * utterances, the snapshot, the completion callback and the trace. Timers are faked only where the
 * length of a wait matters.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { playingSounds } from '@/platform/audio/index.node'
import { spokenUtterances } from '@/platform/system-speech/index.node'
import { setUpApplication } from '../../../local-services/application.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { clearSpeechCache, speechCacheUsage } from './speechCache'
import { SpeechPlayer } from './SpeechPlayer'
import { SPEECH_UNAVAILABLE } from './speechSource'
import { speechDiagnostics } from './speechTrace'

const application = setUpApplication()
/**
 * With no context and no flags this is a plain tap, which does not wait for an unknown recording.
 */
const UNRECORDED = { text: '未収録', reading: 'みしゅうろく' }

afterEach(() => {
  vi.useRealTimers()
  // A player left in the background would complete each request at once, without a sound.
  simulateAppState('active')
})

function startPlayer() {
  const player = new SpeechPlayer()
  const close = player.start()
  onTestFinished(close)
  return { player, close, done: vi.fn() }
}
/**
 * Polled, because even a plain uri is played only after promises have settled.
 */
const sounding = (count = 1) => expect.poll(() => playingSounds.length).toBe(count)
const spoken = (count = 1) => expect.poll(() => spokenUtterances.length).toBe(count)
const lastEvents = (count: number) =>
  speechDiagnostics()
    .slice(-count)
    .map(({ event }) => event)

it("speaks a tapped word without a recording in the device's voice, at once", async () => {
  const { player, done } = startPlayer()
  player.play(UNRECORDED, done)
  // Nothing is awaited before this: the choice of the device's voice falls within `play` itself.
  expect(lastEvents(2)).toEqual(['requested', 'system-fallback'])
  await spoken()
  expect(spokenUtterances[0]).toMatchObject({ text: 'みしゅうろく', language: 'ja-JP' })
  spokenUtterances[0]!.onDone()
  // One call without arguments: no error, and no second completion.
  expect(done.mock.calls).toEqual([[]])
  expect(player.getSnapshot().status).toBe('idle')
})

it('waits for the recording of a card, and spares its file while it plays', async () => {
  const { text, reading, digest, bytes } = loadContent().clips[0]!.recording
  const { player, done } = startPlayer()
  // However slow this machine is, the recording is in time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Subscribed before `play`, so that the change to 'playing' cannot be missed.
  const playing = new Promise<void>((resolve) => {
    player.subscribe(() => player.getSnapshot().status === 'playing' && resolve())
  })
  // The context makes this more than a plain tap, so an unknown recording is waited for.
  player.play({ text, reading, context: 'wordcard' }, done)
  await playing
  expect(playingSounds[0]?.uri).toContain(digest)
  clearSpeechCache()
  // The turn holds the recording while it sounds, so nothing can be reclaimed until `onEnded`
  // releases it.
  expect(speechCacheUsage()).toEqual({ bytes, reclaimableBytes: 0 })
  playingSounds[0]!.onEnded()
  expect(done.mock.calls).toEqual([[]])
  expect(speechCacheUsage().reclaimableBytes).toBe(bytes)
})

it.each([
  { who: 'a guest', signedIn: false, waitMs: 4500 },
  { who: 'a learner', signedIn: true, waitMs: 12_000 },
])('gives up on the recording for $who after $waitMs ms', async ({ signedIn, waitMs }) => {
  if (signedIn) onTestFinished(application.signIn(await application.control.createAccount()))
  const { player } = startPlayer()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  player.play({ text: `遅い${waitMs}`, context: 'wordcard' })
  // For the guest this is 4499 ms, one short of the limit, so the request is still waiting.
  vi.advanceTimersByTime(waitMs - 1)
  expect(lastEvents(1)).toEqual(['requested'])
  vi.advanceTimersByTime(1)
  expect(lastEvents(1)).toEqual(['system-fallback'])
})

// The device's voice is ruled out in each row, by a flag or because a kana request has no text. A
// missing recording therefore ends in an error.
it.each([
  { why: 'must be standard', request: { ...UNRECORDED, standard: true } },
  { why: 'must be recorded', request: { ...UNRECORDED, noSystemFallback: true } },
  { why: 'is no recorded kana', request: { kana: 'ゐ' } },
])('fails for what $why', async ({ request }) => {
  const { player, done } = startPlayer()
  player.play(request, done)
  await expect.poll(() => done.mock.calls).toEqual([[new Error(SPEECH_UNAVAILABLE)]])
  expect(player.getSnapshot()).toEqual({ status: 'idle', error: SPEECH_UNAVAILABLE })
  // No 'system-fallback' stands between the two.
  expect(lastEvents(2)).toEqual(['requested', 'cancel-or-finish'])
})

it("lets one player speak at a time, and the device's voice fall silent first", async () => {
  const [first, second] = [startPlayer(), startPlayer()]
  first.player.play(UNRECORDED, first.done)
  await spoken()
  second.player.play({ kana: 'あ' }, second.done)
  await sounding()
  // The recording waits for the queued stop of the device's voice, so the utterance is gone once a
  // sound is heard.
  expect(spokenUtterances).toEqual([])
  expect(first.done.mock.calls).toEqual([[]])
  expect(second.done).not.toHaveBeenCalled()
})

it('lets a callback play the next sound, but not over a new request', async () => {
  const { player, done } = startPlayer()
  player.play({ uri: 'one' }, () =>
    player.play({ uri: 'two' }, () => player.play({ uri: 'three' }, done)),
  )
  await sounding()
  playingSounds[0]!.onEnded()
  await sounding()
  expect(playingSounds[0]?.uri).toBe('two')
  // Stopping 'two' runs its callback, which begins 'three'. The new request ends that as well
  // before it sounds, so `done` is called once, for 'three', and only 'tapped' is heard.
  player.play({ uri: 'tapped' })
  await sounding()
  expect(playingSounds.map(({ uri }) => uri)).toEqual(['tapped'])
  expect(done.mock.calls).toEqual([[]])
})

it.each(['background', 'closed'])(
  'is silent when %s, and completes without an error',
  async (how) => {
    const { player, close, done } = startPlayer()
    player.play({ uri: 'one' }, done)
    await sounding()
    if (how === 'closed') close()
    else simulateAppState(how)
    // The first request was completed by the stop. This one is turned away at once, which makes
    // the second empty call.
    player.play({ uri: 'two' }, done)
    expect(playingSounds).toEqual([])
    expect(done.mock.calls).toEqual([[], []])
  },
)
