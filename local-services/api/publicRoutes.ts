import { conditionalJson } from '../http/call.ts'
import { route } from '../http/router.ts'
import type { AppSettings } from './appSettings.ts'

/** What anyone may ask, signed in or not. */
export const publicRoutes = (settings: AppSettings) => [
  route('GET', '/health/live', () => ({ json: { status: 'ok' } })),
  route('GET', '/course/capabilities.json', () => ({ json: { contract: 1 } })),
  route('GET', '/v1/environment', () => ({ json: { status: 'ok' } })),

  route('GET', '/v1/monitoring/config', () => ({
    json: { traceSampleRate: settings.traceSampleRate },
  })),
  route('GET', '/v1/client/update-policy', () => ({ json: settings.updatePolicy })),
  route('GET', '/v1/languages', (call) => conditionalJson(call, { languages: settings.languages })),
]
