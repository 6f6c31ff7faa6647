/*
 * Checks the bounds for recordings on demand: 1 to 120 characters after trimming, a supported
 * language and no `standard` flag. The last case adds that an eligible text is preferred only
 * while somebody is signed in.
 */
import { expect, it } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import {
  canPreferLazyPronunciation,
  isLazyPronunciationEligible,
} from './lazyPronunciationEligibility'

it.each([
  { request: { text: 'こ'.repeat(120) }, eligible: true },
  { request: { text: ` ${'こ'.repeat(120)} ` }, eligible: true },
  { request: { text: 'こ'.repeat(121) }, eligible: false },
  { request: { text: ' \n' }, eligible: false },
  { request: { text: 'tea', language: 'en-US' }, eligible: true },
  { request: { text: '茶', language: 'zh-CN' }, eligible: false },
  { request: { text: '茶', standard: true }, eligible: false },
])('$request is made on demand: $eligible', ({ request, eligible }) => {
  expect(isLazyPronunciationEligible(request)).toBe(eligible)
})

it('prefers recordings on demand only for those who are signed in', () => {
  expect(canPreferLazyPronunciation({ text: '茶' })).toBe(false)
  // The bound account is what `currentAccountId` reports from here on.
  const unbind = bindAccessTokenProvider(() => 'token', 'account', 'session', null)
  expect(canPreferLazyPronunciation({ text: '茶' })).toBe(true)
  expect(canPreferLazyPronunciation({ text: '茶', standard: true })).toBe(false)
  // Otherwise the sign-in would outlast this case.
  unbind()
})
