import { beforeEach, describe, expect, it, vi } from 'vitest'
import { appEnvironment } from '@/config/appEnvironment'
import { getDeviceQueryClient } from '@/lib/query/client'
import { secureStore } from '@/platform/secure-store'
import { secureItems } from '@/platform/secure-store/index.node'
import { guestCredential, guestStorageKey, restoreGuestCredential } from './guestCredential'

const key = guestStorageKey(appEnvironment.storageNamespace)
const token = 'guest_0b5c1a52-5a0e-4f0a-9d3c-6f4d2b1c0e9f'
const stored = () => JSON.parse(secureItems.get(key)!)

/** What only memory knew is gone, as after a restart. */
const restart = () => getDeviceQueryClient().clear()

beforeEach(() => {
  secureItems.clear()
  restart()
  vi.restoreAllMocks()
})

describe('the guest credential', () => {
  it('is made once, whoever asks first, and is still the same after a restart', async () => {
    const [first, second] = await Promise.all([restoreGuestCredential(), restoreGuestCredential()])
    expect(first).toEqual({ token: expect.stringMatching(/^guest_[\da-f-]{36}$/) })
    expect(second).toEqual(first)
    const written = secureItems.get(key)
    restart()
    expect(await restoreGuestCredential()).toEqual(first)
    expect(secureItems.get(key)).toBe(written)
    expect(JSON.parse(stored().payload)).toEqual(first)
  })

  it('kept by an older version is taken over, and rewritten only by the next change', async () => {
    secureItems.set(key, JSON.stringify({ token }))
    expect(await restoreGuestCredential()).toEqual({ token })
    expect(stored()).toEqual({ token })
    await guestCredential.set({ token, selectedId: 'tgt_1' }).commit()
    expect(stored()).toMatchObject({
      format: 1,
      payload: JSON.stringify({ token, selectedId: 'tgt_1' }),
    })
  })

  it.each([
    '{',
    JSON.stringify({ token: 'guest_1' }),
    JSON.stringify({ format: 1, payload: null, operationId: '', committedAt: '2024-01-01' }),
    JSON.stringify({ format: 1, payload: null, operationId: 'a', committedAt: 'once' }),
    JSON.stringify({
      format: 1,
      payload: '{"token":1}',
      operationId: 'a',
      committedAt: '2024-01-01',
    }),
  ])('that can’t be read stays where it is: %s', async (text) => {
    secureItems.set(key, text)
    const fault = { fault: { code: 'secure-data-invalid' } }
    await expect(restoreGuestCredential()).rejects.toMatchObject(fault)
    await expect(guestCredential.set({ token }).commit()).rejects.toMatchObject(fault)
    expect(secureItems.get(key)).toBe(text)
  })
})

describe('a write to the secure store', () => {
  it('counts as done when the text arrived, whatever the store says', async () => {
    vi.spyOn(secureStore, 'setItem').mockImplementation(async (name, value) => {
      secureItems.set(name, value)
      throw new Error('locked')
    })
    await guestCredential.set({ token }).commit()
    expect(await guestCredential.get()).toEqual({ token })
  })

  it('is repeated under the same identity, but never over a later value', async () => {
    const fail = vi.spyOn(secureStore, 'setItem').mockRejectedValue(new Error('locked'))
    const first = guestCredential.set({ token, selectedId: 'first' })
    const late = guestCredential.set({ token, selectedId: 'late' })
    const failure = { fault: { code: 'device-resource-storage-failed' } }
    await expect(first.commit()).rejects.toMatchObject(failure)
    await expect(late.commit()).rejects.toMatchObject(failure)
    fail.mockRestore()
    expect((await first.commit()).operationId).toBe(first.id)
    await expect(late.commit()).rejects.toMatchObject({
      fault: { code: 'secure-write-unresolved' },
    })
    expect(await guestCredential.get()).toEqual({ token, selectedId: 'first' })
  })

  it('is refused when its record is too long in bytes, not in characters', async () => {
    const selectedId = '片'.repeat(700)
    await expect(guestCredential.set({ token, selectedId }).commit()).rejects.toMatchObject({
      fault: { code: 'secure-value-too-large' },
    })
    expect(secureItems.size).toBe(0)
  })
})

it('writes each character of the namespace as six digits', () => {
  expect(guestStorageKey('ab😀')).toBe('00006100006201f600.guest-preview')
})
