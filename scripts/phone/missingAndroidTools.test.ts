import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { missingAndroidTools } from './missingAndroidTools.ts'

const machine = mkdtempSync(join(tmpdir(), 'pelto-tools-'))
afterAll(() => rmSync(machine, { recursive: true }))

function put(file: string, content: string): void {
  mkdirSync(join(machine, file, '..'), { recursive: true })
  writeFileSync(join(machine, file), content, { mode: 0o755 })
}
put('sdk/licenses/android-sdk-license', '')
put('unaccepted/tools', '')
for (const version of ['17.0.15', '21.0.2']) {
  put(`jdk-${version}/bin/javac`, `#!/bin/sh\necho javac ${version}\n`)
}

it.each([
  { sdk: 'sdk', jdk: 'jdk-17.0.15', missing: [] },
  { sdk: 'unaccepted', jdk: 'jdk-17.0.15', missing: ['sdkmanager --licenses'] },
  { sdk: 'nowhere', jdk: 'jdk-21.0.2', missing: ['ANDROID_HOME', 'JDK 17'] },
  { sdk: 'sdk', jdk: 'nowhere', missing: ['JDK 17'] },
])('asks with $sdk and $jdk for $missing', ({ sdk, jdk, missing }) => {
  const [ANDROID_HOME, JAVA_HOME] = [join(machine, sdk), join(machine, jdk)]
  expect(missingAndroidTools({ ...process.env, ANDROID_HOME, JAVA_HOME })).toEqual(
    missing.map((words) => expect.stringContaining(words)),
  )
})
