import { problem } from './errors.ts'
import type { Handler } from './call.ts'

export type Route = { method: string; path: string; handler: Handler }

export const route = (method: string, path: string, handler: Handler): Route => ({
  method,
  path,
  handler,
})

type Match = { handler: Handler; params: Record<string, string> }

/** Finds a request's handler. Paths name their variable parts with a colon: `/v1/clips/:clip`. */
export function createRouter(routes: readonly Route[]) {
  const table = routes.map((entry) => ({ ...entry, segments: entry.path.split('/') }))

  return (method: string, pathname: string): Match | undefined => {
    const segments = pathname.split('/')
    let pathKnown = false
    for (const { method: accepted, segments: pattern, handler } of table) {
      const params = matchSegments(pattern, segments)
      if (!params) continue
      if (accepted === method || (accepted === 'GET' && method === 'HEAD'))
        return { handler, params }
      pathKnown = true
    }
    if (pathKnown) throw problem(405, 'METHOD_NOT_ALLOWED', `${method} is not offered here.`)
    return undefined
  }
}

function matchSegments(pattern: string[], segments: string[]): Record<string, string> | undefined {
  if (pattern.length !== segments.length) return undefined
  const params: Record<string, string> = {}
  for (const [index, part] of pattern.entries()) {
    const segment = segments[index]!
    if (part.startsWith(':')) {
      const value = decodeSegment(segment)
      if (!value) return undefined
      params[part.slice(1)] = value
    } else if (part !== segment) return undefined
  }
  return params
}

function decodeSegment(segment: string): string | undefined {
  try {
    return decodeURIComponent(segment)
  } catch {
    return undefined
  }
}
