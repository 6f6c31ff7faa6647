import * as engine from 'expo-speech'
import { expect, it, vi } from 'vitest'
import { prepareAudioSession } from '../audio/audioSession'
import { systemSpeech } from './index.ts'

vi.mock('../audio/audioSession', () => ({ prepareAudioSession: vi.fn(async () => {}) }))
vi.mock('expo-speech', () => ({ getAvailableVoicesAsync: vi.fn(), speak: vi.fn() }))

const VOICES = {
  chinese: { language: 'zh-CN', identifier: 'zh-x-ccc-local' },
  remote: { language: 'ja-JP', identifier: 'ja-x-jab-network' },
  own: { language: 'ja-JP', identifier: 'ja-x-jab-local' },
}

it.each([
  { os: 'android', voices: 'chinese remote own', spoken: { language: 'ja', voice: 'own' } },
  { os: 'android', voices: 'chinese remote', spoken: { language: 'ja', voice: 'remote' } },
  { os: 'ios', voices: 'chinese own', spoken: { language: 'ja-JP', voice: undefined } },
  { os: 'android', voices: 'chinese', spoken: undefined },
])('speaks Japanese on $os with $spoken.voice of $voices', async ({ os, voices, spoken }) => {
  vi.stubEnv('EXPO_OS', os)
  const listed = voices.split(' ').map((name) => VOICES[name as keyof typeof VOICES])
  vi.mocked(engine.getAvailableVoicesAsync).mockResolvedValue(listed as engine.Voice[])
  const speak = vi.mocked(engine.speak).mockClear()
  const onError = vi.fn()
  await systemSpeech.speak({ text: '猫', language: 'ja-JP', onDone() {}, onError })
  const voice = spoken?.voice && VOICES[spoken.voice as keyof typeof VOICES].identifier
  expect(speak.mock.calls.map(([, { language, voice } = {}]) => ({ language, voice }))).toEqual(
    spoken ? [{ ...spoken, voice }] : [],
  )
  expect(onError).toHaveBeenCalledTimes(spoken ? 0 : 1)
  // Or an iPhone whose ringer is off stays silent.
  if (spoken) expect(prepareAudioSession).toHaveBeenCalledBefore(speak)
})

it('fails when the engine never answers', async () => {
  vi.useFakeTimers()
  vi.mocked(engine.getAvailableVoicesAsync).mockReturnValue(new Promise(() => {}))
  const onError = vi.fn()
  const attempt = systemSpeech.speak({ text: '猫', language: 'ja-JP', onDone() {}, onError })
  await vi.advanceTimersByTimeAsync(10_000)
  await attempt
  expect(onError).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
