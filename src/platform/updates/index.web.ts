import type { Updates, UpdateState } from './contract'

const state: UpdateState = Object.freeze({
  available: undefined,
  downloaded: undefined,
  isPending: false,
  downloadProgress: 0,
})

async function unavailable(): Promise<never> {
  throw new Error('Over-the-air updates are not available here.')
}

// A page that is loaded again is up to date.
export const updates: Updates = {
  enabled: false,
  channel: null,
  runtimeVersion: null,
  isEmbeddedLaunch: true,
  isEmergencyLaunch: false,
  updateId: null,
  manifest: null,
  check: unavailable,
  fetch: unavailable,
  reload: unavailable,
  getState: () => state,
  subscribe: () => () => {},
}
