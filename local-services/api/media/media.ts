import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Sessions } from '../../auth/sessions.ts'
import type { Clock } from '../../clock.ts'
import { loadContent } from '../../content/loadContent.ts'
import { type Call, sha256 } from '../../http/call.ts'
import { notFound, problem, unauthenticated } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { Tokens } from '../../tokens.ts'
import { isGuest, isGuestMedia } from '../feed/guests.ts'

const GRANT_SECONDS = 3600

type Services = { folder: string; tickets: Tokens; sessions: Sessions; clock: Clock }

export type Media = ReturnType<typeof createMedia>

/** Pictures, sounds and videos, each named by the SHA-256 digest of its content. */
export function createMedia({ folder, tickets, sessions, clock }: Services) {
  const added = new Map<string, { path: string; type: string }>()

  function requireAccess(call: Call, digest: string): void {
    const ticket = call.url.searchParams.get('playback')
    if (ticket !== null) {
      if (call.credentialsExpired || tickets.verify('playback', ticket)?.sub !== digest) {
        throw unauthenticated('This playback ticket is not valid.')
      }
    } else if (!isGuest(call)) {
      sessions.signedIn(call)
    } else if (!isGuestMedia(digest)) {
      throw problem(403, 'ACCOUNT_REQUIRED', 'Guests see the clips of their feed only.')
    }
  }

  /** A ticket opens one file for a while, also to players that can't send headers. */
  function grant(digest: string, lifetimeSeconds = GRANT_SECONDS) {
    // Tickets count in whole seconds, and must last as long as is promised.
    const expiresAt = (Math.floor(clock.now() / 1000) + lifetimeSeconds) * 1000
    return { ticket: tickets.issue('playback', lifetimeSeconds, { sub: digest }), expiresAt }
  }

  return {
    /** A file beside those of the content, until the services end. */
    add(content: Uint8Array, type = 'video/mp4'): string {
      const digest = sha256(content)
      const path = join(folder, digest)
      mkdirSync(folder, { recursive: true })
      writeFileSync(path, content)
      added.set(digest, { path, type })
      return digest
    },

    grant,

    routes: [
      route('GET', '/v1/media/:digest', (call) => {
        const digest = call.params.digest!
        requireAccess(call, digest)
        const file = added.get(digest) ?? loadContent().files.get(digest)
        if (!file) throw notFound()
        return { file: { path: file.path, type: file.type, etag: `"${digest}"`, immutable: true } }
      }),

      route('POST', '/v1/media/:digest/playback', (call) => {
        const digest = call.params.digest!
        // A request with a ticket gets that ticket back. With a new one, access would never end.
        const held = call.url.searchParams.get('playback')
        requireAccess(call, digest)
        const { ticket, expiresAt } = held
          ? { ticket: held, expiresAt: tickets.verify('playback', held)!.exp * 1000 }
          : grant(digest)
        return {
          json: { uri: `${call.url.origin}/v1/media/${digest}?playback=${ticket}`, expiresAt },
        }
      }),
    ],
  }
}
