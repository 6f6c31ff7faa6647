import { decodeBase64 } from '@/lib/decodeBase64'

/** One cheap question to a service that the application can't do without. */
export type ServiceProbeTarget = {
  id: 'api' | 'media' | 'auth'
  url: string
  method: 'GET' | 'HEAD'
  /** In lower case. */
  expectedHost: string
}
export type ServiceProbeResult = {
  id: ServiceProbeTarget['id']
  host: string
  ok: boolean
  /** Absent when nobody was asked because the device has no connection. */
  latencyMs?: number
  /** Present when an answer came. */
  status?: number
}

export function buildServiceProbeTargets(
  apiBaseUrl: string,
  mediaWorkerBaseUrl: string,
  clerkPublishableKey: string,
  isBrowserApp: boolean,
): ServiceProbeTarget[] {
  const targets: ServiceProbeTarget[] = []
  const add = (id: 'api' | 'media', method: 'GET' | 'HEAD', baseUrl: string, path: string) => {
    const base = baseUrl.trim().replace(/\/+$/, '')
    const host = httpHost(base)
    if (host) targets.push({ id, method, url: base + path, expectedHost: host })
  }
  add('api', 'GET', apiBaseUrl, '/health/live')
  add('media', 'HEAD', mediaWorkerBaseUrl, '/course/capabilities.json')
  const authHost = isBrowserApp ? undefined : resolveClerkFrontendApiHost(clerkPublishableKey)
  if (authHost) {
    const url = `https://${authHost}/v1/environment`
    targets.push({ id: 'auth', method: 'GET', url, expectedHost: authHost })
  }
  return targets
}

/** The address of the sign-in service, which its key carries in Base64. */
export function resolveClerkFrontendApiHost(publishableKey: string): string | undefined {
  const encoded = /^pk_(?:live|test)_([A-Za-z0-9+/=_-]+)$/.exec(publishableKey.trim())?.[1]
  if (!encoded) return undefined
  const host = decodeBase64(encoded)?.replace(/\$+$/, '').trim().toLowerCase()
  if (!host?.includes('.') || /[\s/\\@:?#]/.test(host)) return undefined
  return httpHost(`https://${host}`) === host ? host : undefined
}

/** Never fails: a service that can't be reached is a result. */
export async function runSingleProbe(
  target: ServiceProbeTarget,
  budgetMs: number,
  fetch: typeof globalThis.fetch,
): Promise<ServiceProbeResult> {
  const { id, url, method, expectedHost: host } = target
  const startedAt = performance.now()
  const latencyMs = () => Math.round(performance.now() - startedAt)
  const deadline = new AbortController()
  const timer = setTimeout(() => deadline.abort(), budgetMs)
  try {
    const response = await fetch(url, { method, cache: 'no-store', signal: deadline.signal })
    const ok = isValidServiceProbeResponse(
      response.ok,
      response.headers.get('content-type'),
      response.redirected,
      response.url,
      host,
    )
    response.body?.cancel().catch(() => {})
    return { id, host, ok, latencyMs: latencyMs(), status: response.status }
  } catch {
    return { id, host, ok: false, latencyMs: latencyMs() }
  } finally {
    clearTimeout(timer)
  }
}

/** A portal or a proxy answers too, with a page of its own or from another host. */
export function isValidServiceProbeResponse(
  isSuccess: boolean,
  contentType: string | null | undefined,
  isRedirected: boolean,
  finalUrl: string | undefined,
  expectedHost: string | undefined,
): boolean {
  if (!isSuccess || /text\/html|application\/xhtml/i.test(contentType ?? '')) return false
  if (!isRedirected || !finalUrl || !expectedHost) return true
  try {
    const host = new URL(finalUrl).hostname.toLowerCase()
    return host === '' || host === expectedHost.toLowerCase()
  } catch {
    return false
  }
}

export function evaluateServiceConnectivity(
  results: readonly ServiceProbeResult[],
): 'available' | 'unavailable' {
  return results.every(({ ok }) => ok) ? 'available' : 'unavailable'
}

function httpHost(address: string): string | undefined {
  try {
    const { protocol, hostname } = new URL(address)
    return /^https?:$/.test(protocol) ? hostname.toLowerCase() : undefined
  } catch {
    return undefined
  }
}
