import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** What a build for Android doesn't find on this machine, each with the way to it. */
export function missingAndroidTools({ ANDROID_HOME, JAVA_HOME }: NodeJS.ProcessEnv): string[] {
  const missing: string[] = []
  if (!ANDROID_HOME || !existsSync(ANDROID_HOME)) {
    missing.push('the Android SDK, with its folder in ANDROID_HOME')
  } else if (!existsSync(join(ANDROID_HOME, 'licenses', 'android-sdk-license'))) {
    missing.push('the accepted licences of the Android SDK: run its `sdkmanager --licenses`')
  }
  const compiler = JAVA_HOME ? join(JAVA_HOME, 'bin', 'javac') : 'javac'
  const { stdout } = spawnSync(compiler, ['-version'], { encoding: 'utf8' })
  // Gradle itself runs on newer ones, but React Native's modules ask for this one.
  if (!stdout?.startsWith('javac 17.')) missing.push('a JDK 17, with its folder in JAVA_HOME')
  return missing
}
