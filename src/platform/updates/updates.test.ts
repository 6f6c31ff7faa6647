import * as client from 'expo-updates'
import { expect, it, vi } from 'vitest'
import artwork from '../../../assets/brand/splash-screen.png'
import { updates } from './index.ts'

vi.mock('expo-updates', () => {
  const facts =
    'isEnabled channel runtimeVersion isEmbeddedLaunch isEmergencyLaunch updateId manifest'
  const unknown = Object.fromEntries(facts.split(' ').map((fact) => [fact, null]))
  return { ...unknown, reloadAsync: vi.fn() }
})

it('shows a picture that Android can open while the application starts anew', async () => {
  await updates.reload({ image: artwork, fade: false })
  const [{ reloadScreenOptions } = {}] = vi.mocked(client.reloadAsync).mock.calls[0]!
  expect(reloadScreenOptions).toMatchObject({
    image: expect.stringMatching(/^file:.*\/splash-screen\.png$/),
    fade: false,
  })
})
