// The application refuses to load without its build settings, so tests get reserved test hosts.
process.env.EXPO_PUBLIC_API_BASE_URL ??= 'https://api.pelto.test'
process.env.EXPO_PUBLIC_MEDIA_WORKER_BASE_URL ??= 'https://media.pelto.test'
process.env.EXPO_PUBLIC_COURSE_WEB_URL ??= 'https://media.pelto.test/course/'
process.env.EXPO_PUBLIC_CLERK_PUBLISHABLE_KEY ??= 'pk_live_Y2xlcmsucGVsdG8udGVzdCQ'
process.env.EXPO_OS ??= 'web'

// Screens wait for real databases and services here. Only what hangs should reach this limit.
if (typeof document !== 'undefined') {
  const { configure, getConfig } = await import('@testing-library/dom')
  const { getElementError } = getConfig()
  configure({
    asyncUtilTimeout: 60_000,
    // A wait fails many times before it succeeds, and printed the whole page into each of its errors.
    getElementError(message, container) {
      const error = Object.assign(new Error(), { name: 'TestingLibraryElementError' })
      const get = () => getElementError(message, container).message
      return Object.defineProperty(error, 'message', { get, configurable: true })
    },
  })
  // Nothing is drawn here, so the test browser has no such method.
  Element.prototype.checkVisibility ??= () => true
}
export {}
