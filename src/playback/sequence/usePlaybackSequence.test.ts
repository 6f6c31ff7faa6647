// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pronunciationKey } from '@/media/speech/speechKeys'
import { playingSounds } from '@/platform/audio/index.node'
import { files } from '@/platform/files'
import { directory } from '@/media/speech/speechCache'
import { analysedTranscript, word } from '@/playback/subtitles/analysedTranscript.fixture'
import type { SequenceMode } from './playbackSequence'
import { usePlaybackSequence, type PlaybackSequenceInputs } from './usePlaybackSequence'

const [WORD, SENTENCE] = ['a'.repeat(64), 'b'.repeat(64)]
const UNAVAILABLE = '标准发音暂不可用，已播原片'
const recorded = analysedTranscript([[word('ねずみ')], [word('だよね')]])
const index = Object.fromEntries(
  [
    { text: 'ねずみ', digest: WORD },
    { text: 'ねずみだよね', reading: 'ねずみ、だよね', digest: SENTENCE },
  ].map(({ digest, ...spoken }) => [
    pronunciationKey(spoken),
    { digest, bytes: 1, voice: 'v', approved: true },
  ]),
)

beforeEach(() => {
  // The recordings are on the device, so nothing waits for a disk or a network that fake time can't move.
  for (const digest of [WORD, SENTENCE]) files.writeTextSync(`${directory()}/${digest}.mp3`, '.')
  vi.stubGlobal('fetch', async () => answerWith(index))
  vi.useFakeTimers()
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const answerWith = (json: object) =>
  Object.assign(new Response(null), { text: async () => JSON.stringify(json) })
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const sounding = () => playingSounds.map(({ uri }) => uri.slice(-68, -4))
const endSound = () => act(() => playingSounds[0]!.onEnded())

async function showPage(mode: SequenceMode, more: Partial<PlaybackSequenceInputs> = {}) {
  const onClipEnded = vi.fn()
  const inputs: PlaybackSequenceInputs = {
    ...{ scope: 'step:clip', active: true, visible: true, moving: false },
    ...{ overlayOpen: false, hasError: false, startMs: 1000, endMs: 3000, onClipEnded },
    target: { targetId: 'tgt_', writtenForm: 'ねずみ' },
    subtitleTranscript: recorded,
    ...more,
  }
  const { result, rerender } = renderHook(usePlaybackSequence, { initialProps: inputs })
  act(() => result.current.setMode(mode))
  await pass(0)
  return {
    now: () => result.current,
    onClipEnded,
    endPass: () => act(() => result.current.onVideoLoop()),
    change: (change: Partial<PlaybackSequenceInputs>) => rerender({ ...inputs, ...change }),
  }
}

it('only loops the clip in mode "clip", and tells of every pass', async () => {
  const { now, endPass, onClipEnded } = await showPage('clip')
  act(() => now().onVideoPosition(2000))
  endPass()
  endPass()
  await pass(1000)
  expect([now().videoPaused, now().videoVisual.progress, sounding()]).toEqual([false, null, []])
  expect(onClipEnded).toHaveBeenCalledTimes(2)
})

it('speaks the sentence word by word after a pass, then cues the listening pass, and again', async () => {
  const { now, endPass } = await showPage('contrast')
  act(() => now().onVideoPosition(2000))
  expect(now().videoVisual.progress).toBe(0.5)
  endPass()
  await pass(349)
  expect([now().videoPaused, sounding()]).toEqual([true, []])
  await pass(1)
  expect(sounding()).toEqual([SENTENCE])
  expect(now().subtitleHighlight.tokenIds).toContain('7:8:0:0')
  await pass(600)
  expect(now().subtitleHighlight.tokenIds).toContain('7:8:1:0')

  endSound()
  await pass(379)
  expect(now().videoPaused).toBe(true)
  await pass(1)
  expect(now()).toMatchObject({ stage: 'clip_verify', videoVisual: { showVerifyCue: true } })
  await pass(1200)
  expect(now().videoVisual.showVerifyCue).toBe(false)
  endPass()
  expect(now().stage).toBe('sentence_tts')
})

it('speaks the word once the page stands still, and not again after a sheet has cut it short', async () => {
  const { now, change } = await showPage('word_first', { moving: true })
  expect([now().videoPaused, sounding()]).toEqual([false, []])
  change({ moving: false })
  await pass(0)
  expect([now().targetSpeaking, sounding()]).toEqual([true, [WORD]])

  change({ moving: false, overlayOpen: true })
  change({ moving: false })
  await pass(10_000)
  expect([now().stage, now().videoVisual.notice, sounding()]).toEqual(['clip_first', null, []])
})

it("doesn't leave the listening cue standing when a sheet opens over it", async () => {
  const { now, change } = await showPage('contrast')
  act(() => now().playSentenceOnce())
  await pass(0)
  endSound()
  await pass(380)
  change({ overlayOpen: true })
  expect(now()).toMatchObject({ stage: 'clip_verify', videoVisual: { showVerifyCue: false } })
})

it('leaves a sentence that failed alone for 15 seconds, unless the learner asks for it', async () => {
  const subtitleTranscript = analysedTranscript([[word('ないよ')]])
  const { now, endPass } = await showPage('contrast', { subtitleTranscript })
  endPass()
  await pass(350)
  expect(now()).toMatchObject({ videoPaused: false, videoVisual: { notice: UNAVAILABLE } })
  await pass(14_999)
  endPass()
  expect(now()).toMatchObject({ stage: 'clip_loop', videoVisual: { notice: null } })

  act(() => now().toggleSentenceSpeech())
  expect(now().stage).toBe('sentence_tts')
  await pass(15_000)
  endPass()
  expect(now().stage).toBe('sentence_tts')
})

it('goes on with the clip when speech loads too long, and ignores it when it comes', async () => {
  let arrive = () => {}
  const late = { [pronunciationKey({ text: 'おそい' })]: Object.values(index)[0] }
  const answer = new Promise((resolve) => (arrive = () => resolve(answerWith(late))))
  vi.stubGlobal('fetch', () => answer)
  const { now } = await showPage('word_first', { target: { targetId: '', writtenForm: 'おそい' } })
  await pass(250)
  expect([now().videoVisual.loading, now().targetSpeaking]).toEqual([true, false])
  await pass(4250)
  expect(now().videoVisual.notice).toBe('标准发音加载超时，已播原片')
  arrive()
  await pass(100)
  expect([now().stage, sounding()]).toEqual(['clip_first', []])
})

it('gives up on speech that never ends', async () => {
  const { now } = await showPage('word_first')
  await pass(8000)
  expect([now().stage, now().videoVisual.notice, sounding()]).toEqual([
    'clip_first',
    UNAVAILABLE,
    [],
  ])
})

it('speaks the sentence on request over a clip that has failed, without pausing for it', async () => {
  const { now } = await showPage('clip', { hasError: true })
  act(() => now().playSentenceOnce())
  await pass(0)
  expect([now().videoPaused, sounding()]).toEqual([false, [SENTENCE]])
})

it("takes a guest's quick switch back to the mode that was used last, on every page", async () => {
  const [first, second] = [await showPage('word_first'), await showPage('clip', { active: false })]
  act(() => void first.now().toggleQuickMode())
  expect(second.now().mode).toBe('word_first')
})
