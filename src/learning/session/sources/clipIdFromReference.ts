import { decodePublicUuid, encodePublicUuid } from '@/lib/ids/publicIds'

const APP_SCHEMES = ['pelto-mvp:', 'pelto-mvp-dev:']

/** The public id of the clip that an id, a link or a path names. Throws for any other text. */
export function clipIdFromReference(reference: string): string {
  const text = reference.trim()
  const id = text.startsWith('clp_') ? text : idInPath(text.startsWith('/') ? text : pathOf(text))
  return encodePublicUuid('clp_', decodePublicUuid('clp_', id))
}

function pathOf(link: string): string {
  const { protocol, host, pathname } = new URL(link)
  if (!APP_SCHEMES.includes(protocol)) throw new Error('Unsupported Clip link.')
  return host ? `/${host}${pathname}` : pathname
}

function idInPath(path: string): string {
  const segment = /^\/clips\/([^/?#]+)\/?$/.exec(path)?.[1]
  try {
    if (segment) return decodeURIComponent(segment)
  } catch {
    // A broken escape is as unreadable as any other path.
  }
  throw new Error('Invalid Clip link.')
}
