import type { NativeUpdatePolicy } from './parseUpdatePolicy'

export const GOOGLE_PLAY_HOST = 'play.google.com'

const ALLOWED_SCHEMES = ['https://', 'http://', 'itms-apps://', 'itms-beta://', 'market://']
const GOOGLE_PLAY_PREFIXES = [
  'market://',
  `https://${GOOGLE_PLAY_HOST}/`,
  `http://${GOOGLE_PLAY_HOST}/`,
]

/** The system opens whatever it is given, so only stores and web pages may be named. */
export function isAllowedUpdateUrl(link: string): boolean {
  return link === '' || ALLOWED_SCHEMES.some((scheme) => link.startsWith(scheme))
}

export function isGooglePlayUrl(link: string): boolean {
  const normalized = link.trim().toLowerCase()
  return GOOGLE_PLAY_PREFIXES.some((prefix) => normalized.startsWith(prefix))
}

/** Where this installation gets its update. May be empty. */
export function resolveEffectiveUpdateUrl(
  policy: Pick<NativeUpdatePolicy, 'updateUrl' | 'storeUpdateUrl'>,
  platform: string | null,
  distribution: string | null,
): string {
  const storeUrl = policy.storeUpdateUrl?.trim()
  if (platform === 'android' && distribution === 'play') {
    // Store rules: an application from the store must not send its users to a download elsewhere.
    return storeUrl || (isGooglePlayUrl(policy.updateUrl) ? policy.updateUrl : '')
  }
  if (platform === 'ios' && distribution === 'app_store') return storeUrl || policy.updateUrl
  return policy.updateUrl
}

export type NativeUpdateCtaKind =
  'google_play' | 'android_apk' | 'testflight' | 'app_store' | 'generic'

/** What the learner finds behind the link. */
export function nativeUpdateCtaKind(platform: string | null, link: string): NativeUpdateCtaKind {
  if (isGooglePlayUrl(link)) return 'google_play'
  if (platform === 'android') return 'android_apk'
  if (link.includes('testflight.apple.com') || link.startsWith('itms-beta://')) return 'testflight'
  if (link.includes('apps.apple.com') || link.startsWith('itms-apps://')) return 'app_store'
  return 'generic'
}
