import { appEnvironment } from '@/config/appEnvironment'
import { deviceSetting } from '@/lib/device/deviceSettings'
import type { SettingDefinition } from '@/lib/device/localSetting'
import { crypto } from '@/platform/crypto'
import { secureStore } from '@/platform/secure-store'
import { deviceProvision, secureDeviceSetting } from './secureDeviceSetting'

/** By this the server knows a device on which nobody has signed in. */
export type GuestCredential = {
  token: string
  /** Where the guest left the feed: the row, and the clip in it. */
  selectedId?: string
  selectedClipId?: string
}

const definition: SettingDefinition<GuestCredential | null> = {
  key: 'guest-credential',
  defaultValue: null,
  decode: decodeGuestCredential,
}
const storageKey = guestStorageKey(appEnvironment.storageNamespace)

export const guestCredential = secureStore.available
  ? secureDeviceSetting(definition, storageKey)
  : deviceSetting(definition, storageKey)

const provision = deviceProvision('guest-credential', guestCredential, () => ({
  token: `guest_${crypto.randomUuid()}`,
}))

/** The device's guest credential, made when there is none yet. */
export async function restoreGuestCredential(): Promise<GuestCredential> {
  return (await provision.prepare().commit()).result
}

function decodeGuestCredential(value: unknown): GuestCredential | null {
  if (value === null) return null
  const { token, selectedId, selectedClipId } = Object(value) as Record<string, unknown>
  if (isGuestToken(token) && isOptionalText(selectedId) && isOptionalText(selectedClipId)) {
    return {
      token,
      ...(selectedId !== undefined && { selectedId }),
      ...(selectedClipId !== undefined && { selectedClipId }),
    }
  }
  throw new Error('Invalid guest credential.')
}

/** The secure store takes few characters in its keys, so the namespace is written in numbers. */
export function guestStorageKey(namespace: string): string {
  const digits = [...namespace].map((character) =>
    character.codePointAt(0)!.toString(16).padStart(6, '0'),
  )
  return `${digits.join('')}.guest-preview`
}

function isGuestToken(token: unknown): token is string {
  return (
    typeof token === 'string' &&
    /^guest_[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/.test(token)
  )
}

function isOptionalText(value: unknown): value is string | undefined {
  return value === undefined || typeof value === 'string'
}
