import { Schema } from '@powersync/common'
import { spawnSync } from 'node:child_process'
import { copyFileSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { sql } from '@/platform/sql'
import { root } from '../build.ts'
import { trustInDebugBuilds } from './trustInDebugBuilds.ts'

// What a build on a machine with the phones' tools would start from.
const project = mkdtempSync(join(tmpdir(), 'pelto-native-'))
const read = (path: string) => readFileSync(join(project, path), 'utf8')
const all = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, found]) => found)

beforeAll(() => {
  for (const file of ['package.json', 'app.json', 'app.config.js']) {
    copyFileSync(join(root, file), join(project, file))
  }
  for (const folder of ['node_modules', 'assets', 'public', 'scripts', 'src']) {
    symlinkSync(join(root, folder), join(project, folder), 'junction')
  }
  const cli = createRequire(import.meta.url).resolve('expo/bin/cli')
  const { status, stderr } = spawnSync(process.execPath, [cli, 'prebuild', '--no-install'], {
    cwd: project,
    encoding: 'utf8',
    env: { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', BUILD_NUMBER: '57' },
  })
  expect(status, stderr).toBe(0)
})
afterAll(() => rmSync(project, { recursive: true }))

it('packages the release of the sync engine that the other builds have too', async () => {
  const database = await sql.openDatabase({ fileName: 'any.db', schema: new Schema({}) })
  const release = await database.get<{ name: string }>('SELECT powersync_rs_version() AS name')
  await database.close()
  const [version] = release.name.split('/')
  expect(read('android/app/build.gradle')).toContain(
    `implementation("com.powersync:powersync-sqlite-core:${version}")`,
  )
  expect(read('ios/Podfile')).toContain(`pod 'powersync-sqlite-core', '${version}'`)
})

it('gives the builds the memory and the one SQLite that these packages need', () => {
  expect(all(read('android/gradle.properties'), /^org\.gradle\.jvmargs=(.*)$/gm)).toEqual([
    '-Xmx4096m -XX:MaxMetaspaceSize=1024m',
  ])
  expect(JSON.parse(read('ios/Podfile.properties.json'))).toMatchObject({
    'expo.updates.useThirdPartySQLitePod': 'true',
  })
})

it('declares on Android only what the application does', () => {
  const manifest = read('android/app/src/main/AndroidManifest.xml')
  const permissions = all(manifest, /<uses-permission android:name="([^"]+)"(?![^>]*"remove")/g)
  expect(permissions).toEqual([
    'android.permission.INTERNET',
    'android.permission.MODIFY_AUDIO_SETTINGS',
    'android.permission.VIBRATE',
  ])
  expect(all(manifest, /<service android:name="([^"]+)"/g)).toEqual([])
  expect(all(manifest, /android:scheme="(pelto[^"]*)"/g)).toEqual(['pelto-mvp', 'pelto-mvp-dev'])
  expect(manifest).toContain('default_notification_icon')
  expect(manifest).toContain('android:supportsRtl="false"')
  expect(read('android/app/build.gradle')).toContain('versionCode 57\n')
})

it('declares on iOS only what the application does', () => {
  const information = read('ios/mivelo/Info.plist')
  expect(all(information, /<key>(\w+UsageDescription|UIBackgroundModes)<\/key>/g)).toEqual([])
  expect(all(information, /<string>(pelto[^<]*)<\/string>/g)).toEqual([
    'pelto-mvp',
    'pelto-mvp-dev',
  ])
  expect(information).toMatch(/<key>CFBundleVersion<\/key>\s*<string>57</)
  expect(information).toMatch(/<key>ITSAppUsesNonExemptEncryption<\/key>\s*<false\/>/)
  const [, languages = ''] = /<key>CFBundleLocalizations<\/key>(.*?)<\/array>/s.exec(information)!
  expect(all(languages, /<string>(.+?)</g)).toEqual(['en', 'zh-Hans', 'zh-Hant'])
  expect(read('ios/mivelo/mivelo.entitlements')).not.toContain('aps-environment')
})

it('brings the licences of what others have drawn', () => {
  expect(read('android/app/src/main/assets/licenses.txt')).toBe(read('public/licenses.txt'))
  expect(read('ios/mivelo.xcodeproj/project.pbxproj')).toContain('licenses.txt in Resources')
})

it('trusts the certificate of local services in debug builds only', async () => {
  const android = join(project, 'android')
  for (const certificate of ['an older one', 'CERTIFICATE']) {
    await trustInDebugBuilds(android, certificate)
  }
  const sources = (build: string) => join('android', 'app', 'src', build)
  expect(read(join(sources('debug'), 'res/raw/local_services.pem'))).toBe('CERTIFICATE')
  expect(
    all(read(join(sources('debug'), 'AndroidManifest.xml')), /networkSecurityConfig="([^"]+)"/g),
  ).toEqual(['@xml/local_services'])
  expect(read(join(sources('main'), 'AndroidManifest.xml'))).not.toContain('networkSecurityConfig')
})
