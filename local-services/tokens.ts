import { createHmac, timingSafeEqual } from 'node:crypto'
import { isRecord } from './http/call.ts'

/** What a token is good for. A token made for one purpose is refused for every other. */
type TokenPurpose = 'app' | 'sync' | 'playback' | 'course'

type TokenClaims = { sub: string; sid?: string; [claim: string]: unknown }

export type Tokens = ReturnType<typeof createTokens>

/** Short-lived signed tokens (JWT, HS256). */
export function createTokens(key: Buffer, issuer: () => string, clock = Date.now) {
  const signatureOf = (text: string) => createHmac('sha256', key).update(text).digest()

  return {
    issue(purpose: TokenPurpose, lifetimeSeconds: number, claims: TokenClaims): string {
      const now = Math.floor(clock() / 1000)
      const payload = encode({
        ...claims,
        aud: purpose,
        iss: issuer(),
        azp: issuer(),
        iat: now,
        nbf: now,
        exp: now + lifetimeSeconds,
      })
      const signed = `${TOKEN_HEADER}.${payload}`
      return `${signed}.${signatureOf(signed).toString('base64url')}`
    },

    /** The claims of a token that is genuine, meant for this purpose and not over. */
    verify(purpose: TokenPurpose, token: string): (TokenClaims & { exp: number }) | undefined {
      const [header, payload, signature, more] = token.split('.')
      if (!header || !payload || !signature || more !== undefined) return undefined
      const given = Buffer.from(signature, 'base64url')
      const expected = signatureOf(`${header}.${payload}`)
      if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined
      const claims: unknown = JSON.parse(Buffer.from(payload, 'base64url').toString())
      if (!isRecord(claims) || claims.aud !== purpose) return undefined
      if (typeof claims.sub !== 'string' || typeof claims.exp !== 'number') return undefined
      return claims.exp * 1000 > clock() ? (claims as TokenClaims & { exp: number }) : undefined
    },
  }
}

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')

export const TOKEN_HEADER = encode({ alg: 'HS256', typ: 'JWT', kid: 'local' })
