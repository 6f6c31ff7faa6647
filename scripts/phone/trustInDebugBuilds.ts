import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

// With this file, Android ignores the manifest's leave for http, by which the bundler is reached.
const NETWORK_SECURITY = `<?xml version="1.0" encoding="utf-8"?>
<network-security-config>
  <base-config cleartextTrafficPermitted="true" />
  <debug-overrides>
    <trust-anchors>
      <certificates src="@raw/local_services" />
    </trust-anchors>
  </debug-overrides>
</network-security-config>
`

/**
 * Lets the debug builds of an Android project trust one more certificate. All of it stands in the
 * sources of those builds, so that a release has neither the certificate nor the rule.
 */
export async function trustInDebugBuilds(androidProject: string, certificate: string) {
  const sources = join(androidProject, 'app', 'src', 'debug')
  for (const folder of ['raw', 'xml'])
    await mkdir(join(sources, 'res', folder), { recursive: true })
  await writeFile(join(sources, 'res', 'raw', 'local_services.pem'), certificate)
  await writeFile(join(sources, 'res', 'xml', 'local_services.xml'), NETWORK_SECURITY)

  const file = join(sources, 'AndroidManifest.xml')
  const manifest = await readFile(file, 'utf8')
  const rule = 'android:networkSecurityConfig="@xml/local_services"'
  if (!manifest.includes(rule)) {
    await writeFile(file, manifest.replace('<application', `<application ${rule}`))
  }
}
