import { requireOptionalNativeModule } from 'expo'
import 'expo-router/entry'

// Whoever has added one of our native modules wants to know whether the build has it.
if (__DEV__) {
  const modules = ['PeltoPlayback', 'PeltoText', 'PeltoStorage']
  const replaced = modules.filter((name) => !requireOptionalNativeModule(name))
  if (replaced.length > 0) {
    console.info(
      `Not linked, and replaced by packages: ${replaced.join(', ')}. See docs/build-for-a-phone.md.`,
    )
  }
}
