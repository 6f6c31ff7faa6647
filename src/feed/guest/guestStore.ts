import { guestCredential, restoreGuestCredential } from '@/account/guestCredential'
import type { GuestCredential } from '@/account/guestCredential'

/** Keeps the guest's token, and where they left the feed. */
export type GuestStore = {
  /** Makes the credential on first use. */
  restore(): Promise<GuestCredential>
  save(credential: GuestCredential): Promise<unknown>
}

export const deviceGuestStore: GuestStore = {
  restore: restoreGuestCredential,
  save: async (credential) => guestCredential.set(credential).commit(),
}
