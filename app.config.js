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

export default ({ config }) => ({ ...config, updates: updatesOf(process.env) })
