import * as engine from 'expo-speech'
import { expect, it, vi } from 'vitest'
import { systemSpeech } from './index.ts'

vi.mock('expo-speech', () => ({ getAvailableVoicesAsync: vi.fn(), speak: vi.fn() }))

it.each([
  { os: 'android', voices: ['zh-CN', 'ja-JP'], spoken: 'ja' },
  { os: 'ios', voices: ['zh-CN', 'ja-JP'], spoken: 'ja-JP' },
  { os: 'android', voices: ['zh-CN'], spoken: undefined },
])('speaks Japanese on $os with a Japanese voice or not at all', async (phone) => {
  vi.stubEnv('EXPO_OS', phone.os)
  const voices = phone.voices.map((language) => ({ language }) as engine.Voice)
  vi.mocked(engine.getAvailableVoicesAsync).mockResolvedValue(voices)
  const speak = vi.mocked(engine.speak).mockClear()
  const onError = vi.fn()
  await systemSpeech.speak({ text: '猫', language: 'ja-JP', onDone() {}, onError })
  expect(speak.mock.calls.map(([, options]) => options?.language)).toEqual(
    phone.spoken ? [phone.spoken] : [],
  )
  expect(onError).toHaveBeenCalledTimes(phone.spoken ? 0 : 1)
})
