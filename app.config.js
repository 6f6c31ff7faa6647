// Adds to app.json what depends on the settings of a build.

/** Updates over the air are code from outside: a build takes them only with their signature checked. */
function updatesOf({ UPDATES_URL, UPDATES_CHANNEL = 'production', UPDATES_CERTIFICATE }) {
  if (!UPDATES_URL) return { enabled: false }
  if (!UPDATES_CERTIFICATE) {
    throw new Error(
      'UPDATES_URL needs UPDATES_CERTIFICATE, the file of the certificate that updates are signed for.',
    )
  }
  return {
    enabled: true,
    url: UPDATES_URL,
    requestHeaders: { 'expo-channel-name': UPDATES_CHANNEL },
    codeSigningCertificate: UPDATES_CERTIFICATE,
    codeSigningMetadata: { keyid: 'main', alg: 'rsa-v1_5-sha256' },
    // The application looks for updates itself, and shows how far they are.
    checkAutomatically: 'ON_ERROR_RECOVERY',
  }
}

/**
 * The stores refuse a build whose number they have seen, and the update policy tells builds apart by it.
 * So do updates over the air: each is for one build, and takes its number.
 */
function buildNumberOf({ BUILD_NUMBER = '1' }) {
  if (isWholeNumber(BUILD_NUMBER)) return BUILD_NUMBER
  throw new Error(`BUILD_NUMBER must be a whole number above 0, not "${BUILD_NUMBER}".`)
}

/** By this record of a published update, installed applications tell whether they must take it. */
function releaseOf({ UPDATES_RELEASE, UPDATES_MINIMUM = '0' }) {
  if (!UPDATES_RELEASE && UPDATES_MINIMUM === '0') return undefined
  const [release, minimum] = [Number(UPDATES_RELEASE), Number(UPDATES_MINIMUM)]
  if (isWholeNumber(UPDATES_RELEASE) && /^\d+$/.test(UPDATES_MINIMUM) && minimum <= release) {
    return { release, minimum }
  }
  throw new Error(
    'UPDATES_RELEASE must be a whole number above 0, and UPDATES_MINIMUM one from 0 up to it.',
  )
}

const isWholeNumber = (text) => /^[1-9]\d*$/.test(text)

export default ({ config }) => {
  const buildNumber = buildNumberOf(process.env)
  return {
    ...config,
    updates: updatesOf(process.env),
    extra: { ...config.extra, miveloOta: releaseOf(process.env) },
    android: { ...config.android, versionCode: Number(buildNumber) },
    ios: { ...config.ios, buildNumber },
  }
}
