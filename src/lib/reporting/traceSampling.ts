import { appEnvironment } from '@/config/appEnvironment'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { httpFetch } from '@/lib/http/httpFetch'
import { appState } from '@/platform/app-state'

const DEFAULT_RATE = 0.1
const FETCH_BUDGET_MS = 5000
const MIN_ATTEMPT_GAP_MS = 60_000
const REFRESH_INTERVAL_MS = 300_000
const LIFETIME_MS = 86_400_000
/** An unchanged rate is written again only when this much of its lifetime would be gained. */
const REWRITE_GAIN_MS = 43_200_000

type TraceSamplingConfig = { traceSampleRate: number; expiresAt: number }

const cache = deviceSetting<TraceSamplingConfig | null>(
  { key: 'monitoring-trace-sampling', defaultValue: null, decode: decodeConfig },
  'mivelo.monitoring.trace-sampling.v1',
)

let inForce: TraceSamplingConfig | undefined

/** The share of traces to keep. The server can change it without a release. */
export function currentTraceSampleRate(): number {
  return inForce && inForce.expiresAt > Date.now() ? inForce.traceSampleRate : DEFAULT_RATE
}

/** Keeps the rate up to date. Gives the function that ends it. */
export function observeTraceSamplingConfig(): () => void {
  const observation = new AbortController()
  const { signal } = observation
  let isFetching = false
  let hasFetched = false
  let attemptedAt = -Infinity
  /** What the device cache holds, as far as is known. */
  let cached: TraceSamplingConfig | undefined

  const opened = cache.get().then(
    (stored) => {
      if (!stored || signal.aborted) return
      cached ??= stored
      const isNewest = stored.expiresAt > Math.max(Date.now(), inForce?.expiresAt ?? 0)
      if (!hasFetched && isNewest) inForce = stored
    },
    () => {},
  )

  const store = async (config: TraceSamplingConfig) => {
    cached = config
    await opened
    if (signal.aborted || cached !== config) return
    try {
      await cache.set(config).commit()
    } catch {
      if (cached === config) cached = undefined
    }
  }

  const refresh = async () => {
    if (signal.aborted || isFetching || Date.now() - attemptedAt < MIN_ATTEMPT_GAP_MS) return
    attemptedAt = Date.now()
    isFetching = true
    try {
      const traceSampleRate = await fetchRate(signal)
      if (traceSampleRate === undefined || signal.aborted) return
      hasFetched = true
      const config = { traceSampleRate, expiresAt: Date.now() + LIFETIME_MS }
      inForce = config
      const isStored =
        cached?.traceSampleRate === traceSampleRate &&
        config.expiresAt - cached.expiresAt <= REWRITE_GAIN_MS
      if (!isStored) void store(config)
    } catch {
      // The rate in force stays.
    } finally {
      isFetching = false
    }
  }

  void refresh()
  const stopAppState = appState.subscribe((state) => {
    if (state === 'active') void refresh()
  })
  const timer = setInterval(() => {
    if (appState.current() === 'active') void refresh()
  }, REFRESH_INTERVAL_MS)
  return () => {
    observation.abort()
    stopAppState()
    clearInterval(timer)
  }
}

async function fetchRate(signal: AbortSignal): Promise<number | undefined> {
  const url = `${appEnvironment.apiBaseUrl}/v1/monitoring/config`
  const response = await httpFetch(url, { timeout: FETCH_BUDGET_MS, signal })
  if (!response.ok) return undefined
  const body: unknown = await response.json()
  const rate = (body as { traceSampleRate?: unknown } | null)?.traceSampleRate
  return isRate(rate) ? rate : undefined
}

function decodeConfig(value: unknown): TraceSamplingConfig | null {
  if (value === null) return null
  const { traceSampleRate, expiresAt } = value as Partial<TraceSamplingConfig>
  if (!isRate(traceSampleRate) || !Number.isFinite(expiresAt)) {
    throw new Error('Invalid stored trace sampling configuration.')
  }
  return { traceSampleRate, expiresAt: expiresAt! }
}

function isRate(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= 1
}
