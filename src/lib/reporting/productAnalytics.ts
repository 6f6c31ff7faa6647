import { applicationId, appVersion, clientVersion } from '@/config/buildIdentity'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { createListeners } from '@/lib/state/listeners'
import { analytics } from '@/platform/analytics'
import type { AnalyticsClient } from '@/platform/analytics/contract'
import { appState } from '@/platform/app-state'
import { updates } from '@/platform/updates'
import { captureProduct, setProductEventSink, type ProductEvent } from './productEvents'

/** An account id, null while nobody is signed in, and undefined while that isn't known. */
type Owner = string | null | undefined

const PROJECT_KEY = process.env.EXPO_PUBLIC_ANALYTICS_KEY ?? ''
const ENDPOINT = process.env.EXPO_PUBLIC_ANALYTICS_ENDPOINT ?? ''
const MAX_QUEUED_EVENTS = 100

/** Without a project to send to, nothing is collected and there is nothing to agree to. */
export const analyticsAvailable = PROJECT_KEY !== ''

const KEY = 'product-analytics-consent'
const consentSetting = deviceSetting<boolean>(
  { key: KEY, defaultValue: true, decode: (value) => value !== false },
  KEY,
)

let consent: boolean | undefined
let client: AnalyticsClient | undefined
let isOptedIn = false
let queue: { event: ProductEvent; owner: Owner }[] = []
let owner: Owner
let lastKnownOwner: Owner
let initialization: Promise<void> | undefined
let writes: Promise<void> = Promise.resolve()
let isRefusalUnsaved = false
const listeners = createListeners()

/** Undefined until the stored answer has been read. */
export const analyticsConsent = (): boolean | undefined => consent
export const subscribeAnalyticsConsent = listeners.subscribe

export function initializeProductAnalytics(): void {
  if (!analyticsAvailable || initialization) return
  setProductEventSink(receive)
  initialization = readConsent()
  // A refusal that couldn't be stored would be forgotten at the next start.
  appState.subscribe(() => {
    if (isRefusalUnsaved && consent === false) writeConsent(false)
  })
}

export function setAnalyticsConsent(value: boolean): void {
  if (!analyticsAvailable || value === consent) return
  consent = value
  if (!value) revoke().catch(() => {})
  stopDelivery()
  writeConsent(value)
}

/** Tells whose events these are. */
export function bindProductAccount(next: Owner): void {
  const previous = lastKnownOwner
  owner = next
  if (next !== undefined) {
    lastKnownOwner = next
    try {
      drain()
    } catch {
      return
    }
  }
  if (previous === null && next) captureProduct('sign_in_completed')
}

function receive(event: ProductEvent): void {
  if (consent === false) return
  // Between two accounts nobody can say whose event it is.
  if (owner === undefined && lastKnownOwner !== undefined) return
  if (isOptedIn && owner !== undefined && consent) deliver(event, owner)
  else if (queue.length < MAX_QUEUED_EVENTS) queue.push({ event, owner })
}

function drain(): void {
  if (!isOptedIn || !consent || owner === undefined) return
  const waiting = queue
  queue = []
  for (const entry of waiting) deliver(entry.event, entry.owner === undefined ? owner : entry.owner)
  bindIdentity(owner)
}

function deliver({ id, name, time, properties }: ProductEvent, from: string | null): void {
  if (!client || !consent) return
  bindIdentity(from)
  client.capture({
    id,
    name,
    time,
    properties: {
      ...properties,
      event_id: id,
      source: 'mobile_app',
      platform: 'android',
      environment: 'production',
      channel: channel(),
      release: appVersion ?? 'unknown',
      build: clientVersion.native ?? 'unknown',
      js_revision: clientVersion.scriptRevision,
      schema_version: 1,
    },
  })
}

function bindIdentity(to: string | null): void {
  if (!client) return
  const identified = client.identifiedId()
  if (identified && identified !== to) client.resetIdentity()
  if (to && to !== client.currentId()) client.identify(to)
}

const PUBLISHED_APPLICATIONS = ['com.kestrin-personal.pelto-mvp-prototype', 'com.halvery.mivelo']

function channel(): string {
  if (applicationId?.endsWith('.dev')) return 'development'
  if (updates.channel) return updates.channel
  return PUBLISHED_APPLICATIONS.includes(applicationId ?? '') ? 'production' : 'embedded'
}

async function readConsent(): Promise<void> {
  try {
    const stored = await consentSetting.get()
    consent ??= stored
    if (!consent) queue = []
    listeners.notify()
    await applyConsent()
  } catch {
    consent = false
    stopDelivery()
  }
}

/** One write after the other, so that the last answer is the one that stays. */
function writeConsent(value: boolean): void {
  writes = writes.then(async () => {
    try {
      await initialization
      if (value && !consent) return
      await consentSetting.set(value).commit()
      isRefusalUnsaved = false
      if (value && consent) await applyConsent()
    } catch {
      isRefusalUnsaved = !value
      consent = false
      stopDelivery()
      await applyConsent().catch(() => {})
    }
  })
}

async function applyConsent(): Promise<void> {
  if (consent && !client) {
    const create = await analytics.load()
    if (consent && !client) client = create(PROJECT_KEY, ENDPOINT)
  }
  if (!client) return
  await client.ready()
  if (consent) await client.optIn()
  // The learner may have changed their mind while the client got ready.
  if (!consent) {
    isOptedIn = false
    await revoke()
    return
  }
  isOptedIn = true
  drain()
}

async function revoke(): Promise<void> {
  if (!client) return
  try {
    client.clear()
  } finally {
    await client.optOut()
  }
}

function stopDelivery(): void {
  isOptedIn = false
  queue = []
  listeners.notify()
}
