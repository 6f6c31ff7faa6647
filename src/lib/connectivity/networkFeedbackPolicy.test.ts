import { describe, expect, it } from 'vitest'
import { NetworkFeedbackPolicy } from './networkFeedbackPolicy'

describe('a restored network', () => {
  it('is no news before a screen has failed for it', () => {
    const policy = new NetworkFeedbackPolicy()
    expect(policy.restored(0, 0, 3000)).toBe(false)
    policy.registerNetworkChangeNotices()
    expect(policy.restored(0, 0, 3000)).toBe(true)
  })

  it.each([
    { after: 8_000, told: false },
    { after: 10_000, told: false },
    { after: 12_000, told: true },
  ])('$after ms after the last news is told again: $told', ({ after, told }) => {
    const policy = new NetworkFeedbackPolicy()
    policy.registerNetworkChangeNotices()
    policy.restored(5_000, 0, 3000)
    expect(policy.restored(5_000 + after, 0, 3000)).toBe(told)
  })

  it('is shown for the rest of its time, once', () => {
    const policy = new NetworkFeedbackPolicy()
    policy.registerNetworkChangeNotices()
    policy.restored(0, 500, 3000)
    expect(policy.restoredRemaining(1500)).toBe(2000)
    policy.consumeRestoration()
    expect(policy.restoredRemaining(1500)).toBe(0)
  })
})

describe('a buffering clip', () => {
  it('is called unstable at its second stutter, once an hour', () => {
    const policy = new NetworkFeedbackPolicy()
    const now = 10_000_000
    const say = (at: number) => policy.buffering('a', 'available', at)
    expect([say(now), say(now), say(now + 3_599_999), say(now + 3_600_000)]).toEqual([
      undefined,
      'unstable',
      undefined,
      'unstable',
    ])
  })

  it('is called unstable sooner after the connection has changed', () => {
    const policy = new NetworkFeedbackPolicy()
    const now = 10_000_000
    policy.buffering('a', 'available', now)
    policy.buffering('a', 'available', now)
    expect([policy.networkChanged(false), policy.networkChanged(false)]).toEqual([true, false])
    expect(policy.buffering('a', 'available', now + 599_999)).toBeUndefined()
    expect(policy.buffering('a', 'available', now + 600_000)).toBe('unstable')
  })

  it('is told to be offline every time, and nothing while the network is unknown', () => {
    const policy = new NetworkFeedbackPolicy()
    const say = (network: 'offline' | 'unknown') => policy.buffering('a', network, 0)
    expect([say('offline'), say('offline'), say('unknown')]).toEqual([
      'offline',
      'offline',
      undefined,
    ])
  })
})

it('drops a failure that repeats itself, counted from the one that was shown', () => {
  const policy = new NetworkFeedbackPolicy()
  const shown = [0, 1500, 2500].map((at) => policy.failure('播放失败，请重试。', at))
  expect([...shown, policy.failure('网络连接超时，请重试。', 2600)]).toEqual([
    true,
    false,
    true,
    true,
  ])
})
