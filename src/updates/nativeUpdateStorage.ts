/*
 * Keeps two records per platform in the key-value store: the last dismissal and a policy that
 * forced an update. Both are written as JSON and checked again on reading, so damaged or outdated
 * text comes back as nothing.
 */
import { keyValue } from '@/platform/key-value'
import type { NativeUpdateDismissal } from './nativeUpdatePolicy'
import { parseRemoteNativeUpdatePolicy, type NativeUpdatePolicy } from './parseUpdatePolicy'

/**
 * Changing either key orphans what devices have already stored.
 */
export const dismissalKey = (platform: string): string =>
  `mivelo:native-update:dismissal:${platform}`
export const cachedForceKey = (platform: string): string =>
  `mivelo:native-update:force-policy:${platform}`

/** What outlives a restart. Text that can't be read counts as nothing stored. */
export function nativeUpdateStorage(platform: string) {
  return {
    async readDismissal(): Promise<NativeUpdateDismissal | null> {
      const stored = parsed(await keyValue.getItem(dismissalKey(platform)))
      const { version, dismissedAtMs } = (stored ?? {}) as Partial<NativeUpdateDismissal>
      // Number.isFinite doesn't convert, so a time stored as the text "1" is refused along with a
      // missing one.
      const isDismissal =
        typeof version === 'string' && version.trim() && Number.isFinite(dismissedAtMs)
      return isDismissal ? { version: version.trim(), dismissedAtMs: dismissedAtMs! } : null
    },
    rememberDismissal: ({ version, dismissedAtMs }: NativeUpdateDismissal): Promise<void> =>
      keyValue.setItem(dismissalKey(platform), JSON.stringify({ version, dismissedAtMs })),
    // Goes through the parser for server answers, so whatever is stored must remain valid input
    // for it.
    readCachedForcePolicy: async (): Promise<NativeUpdatePolicy | undefined> =>
      parseRemoteNativeUpdatePolicy(parsed(await keyValue.getItem(cachedForceKey(platform)))),
    rememberCachedForcePolicy: (policy: NativeUpdatePolicy): Promise<void> =>
      keyValue.setItem(cachedForceKey(platform), JSON.stringify(policy)),
    clearCachedForcePolicy: (): Promise<void> => keyValue.removeItem(cachedForceKey(platform)),
  }
}

/**
 * Catches only unreadable JSON; a failing read of the store still rejects.
 */
function parsed(text: string | null): unknown {
  try {
    return text === null ? null : JSON.parse(text)
  } catch {
    return null
  }
}
