import type { KitUser } from '@/platform/sign-in-kit/contract'

/** A profile that nobody has looked at for so long may have changed elsewhere. */
const STALE_AFTER_MS = 180_000

type ProfileUser = Pick<KitUser, 'id' | 'updatedAt' | 'reload'>

/**
 * Knows whether the sign-in service's user record is fresh, and has it reloaded when it isn't.
 * Every caller names the owner it means: one that has gone meanwhile does nothing.
 */
export class AccountProfile {
  #owner: string | null = null
  #user: ProfileUser | null = null
  /** When the service last changed the record. */
  #version: number | null = null
  #generation = 0

  #updated = false
  #saved = false
  #resumed = false
  #stoppedAt = -1

  /** Only the `AuthProvider` calls this: it knows who is signed in. */
  bind(owner: string | null, user: ProfileUser | null): void {
    const version = user?.updatedAt ?? null
    if (owner !== this.#owner) {
      this.#owner = owner
      this.#generation += 1
      this.#updated = this.#saved = this.#resumed = false
      this.#stoppedAt = -1
    } else if (user && version !== this.#version) {
      this.received(owner)
    }
    this.#user = user
    this.#version = version
  }

  received(owner: string | null): void {
    if (owner !== this.#owner) return
    this.#updated = true
    this.#saved = false
    this.#stoppedAt = -1
  }

  async reload(owner: string | null): Promise<void> {
    const user = this.#user
    if (owner !== this.#owner || !user) return
    const { id } = user
    const generation = this.#generation
    await Promise.resolve() // whoever is being drawn right now may still change the owner
    if (generation !== this.#generation) return
    const answeredFor = await user.reload()
    if (generation !== this.#generation || answeredFor === null) return
    if (answeredFor !== id) throw new Error('Profile response belongs to another account.')
    this.received(owner)
  }

  /** A screen shows the profile from now on. */
  resume(owner: string | null, skipReload = false): Promise<void> | undefined {
    if (owner !== this.#owner) return undefined
    this.#resumed = true
    const away = this.#stoppedAt === -1 ? 0 : Date.now() - this.#stoppedAt
    const stale = !this.#updated || this.#saved || away >= STALE_AFTER_MS
    this.#saved = false
    return stale && !skipReload ? this.reload(owner) : undefined
  }

  stop(owner: string | null): void {
    if (owner !== this.#owner || !this.#resumed) return
    this.#resumed = false
    if (this.#stoppedAt === -1) this.#stoppedAt = Date.now()
  }

  /** The learner changed the profile. Without a screen that shows it, the next one reloads it. */
  userSaved(owner: string | null): Promise<void> | undefined {
    if (owner !== this.#owner) return undefined
    this.#saved = true
    return this.#resumed ? this.reload(owner) : undefined
  }
}
