export type AppEnvironment = {
  name: 'production'
  /** Without a slash at the end; paths are appended to it. */
  apiBaseUrl: string
  mediaWorkerBaseUrl: string
  clerkPublishableKey: string
  /** Every persisted key and database name begins with it, so that two services never share data. */
  storageNamespace: string
}

/** Only for what a browser does differently by its nature; everything else asks the platform layer. */
export const browserApp: boolean = process.env.EXPO_OS === 'web'

// Written out in full: the bundler replaces exactly these expressions by their values.
export const appEnvironment = readAppEnvironment({
  apiBaseUrl: process.env.EXPO_PUBLIC_API_BASE_URL,
  mediaWorkerBaseUrl: process.env.EXPO_PUBLIC_MEDIA_WORKER_BASE_URL,
  clerkPublishableKey: process.env.EXPO_PUBLIC_CLERK_PUBLISHABLE_KEY,
})

type BuildSettings = {
  apiBaseUrl: string | undefined
  mediaWorkerBaseUrl: string | undefined
  clerkPublishableKey: string | undefined
}

/** Throws on a setting the application can't run with, before anything is drawn or stored. */
export function readAppEnvironment(settings: BuildSettings): Readonly<AppEnvironment> {
  const apiBaseUrl = readEndpoint('EXPO_PUBLIC_API_BASE_URL', settings.apiBaseUrl)
  const mediaWorkerBaseUrl = readEndpoint(
    'EXPO_PUBLIC_MEDIA_WORKER_BASE_URL',
    settings.mediaWorkerBaseUrl,
  )
  const clerkPublishableKey = readPublishableKey(settings.clerkPublishableKey)
  return Object.freeze({
    name: 'production',
    apiBaseUrl,
    mediaWorkerBaseUrl,
    clerkPublishableKey,
    storageNamespace: `app-state:production:${new URL(apiBaseUrl).host}:${clerkPublishableKey}`,
  })
}

function readEndpoint(setting: string, value: string | undefined): string {
  if (!value) throw new Error(`${setting} is required.`)
  const url = new URL(value)
  if (url.protocol !== 'http:' && url.protocol !== 'https:') {
    throw new Error(`${setting} must use http or https.`)
  }
  // The text is searched because an empty query ("https://host/?") leaves `search` empty.
  if (url.username || url.password || /[?#]/.test(url.href)) {
    throw new Error(`${setting} cannot contain credentials, query parameters, or a fragment.`)
  }
  const endpoint = url.href.replace(/\/$/, '')
  const loopback = ['127.0.0.1', '::1', '[::1]', 'localhost'].includes(url.hostname.toLowerCase())
  if (url.protocol !== 'https:' || loopback) {
    throw new Error(`${setting} must use a non-loopback HTTPS endpoint.`)
  }
  return endpoint
}

function readPublishableKey(value = ''): string {
  const key = value.trim()
  if (!key || key === 'replace-with-local-publishable-key') {
    throw new Error('EXPO_PUBLIC_CLERK_PUBLISHABLE_KEY is required.')
  }
  if (!key.startsWith('pk_live_')) {
    throw new Error('Clerk key does not match the selected environment.')
  }
  return key
}
