import { mkdirSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Sessions } from '../../auth/sessions.ts'
import type { Clock } from '../../clock.ts'
import { sha256 } from '../../http/call.ts'
import { notFound, unauthenticated } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { Tokens } from '../../tokens.ts'

const DIGEST = /^[\da-f]{64}$/

type Services = { folder: string; tickets: Tokens; sessions: Sessions; clock: Clock }

export type Media = ReturnType<typeof createMedia>

/** Pictures, sounds and videos, each named by the SHA-256 digest of its content. */
export function createMedia({ folder, tickets, sessions, clock }: Services) {
  return {
    add(content: Uint8Array): string {
      const digest = sha256(content)
      mkdirSync(folder, { recursive: true })
      writeFileSync(join(folder, digest), content)
      return digest
    },

    /** A ticket opens one file for a while, also to players that can't send headers. */
    grant(digest: string, lifetimeSeconds = 3600) {
      const ticket = tickets.issue('playback', lifetimeSeconds, { sub: digest })
      return { ticket, expiresAt: clock.now() + lifetimeSeconds * 1000 }
    },

    routes: [
      route('GET', '/v1/media/:digest', (call) => {
        const digest = call.params.digest!
        const ticket = call.url.searchParams.get('playback')
        if (ticket === null) sessions.signedIn(call)
        else if (call.credentialsExpired || tickets.verify('playback', ticket)?.sub !== digest) {
          throw unauthenticated('This playback ticket is not valid.')
        }
        const path = join(folder, digest)
        if (!DIGEST.test(digest) || !statSync(path, { throwIfNoEntry: false })) throw notFound()
        return { file: { path, type: 'video/mp4', etag: `"${digest}"` } }
      }),
    ],
  }
}
