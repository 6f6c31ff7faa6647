import { requireOptionalNativeModule } from 'expo'
import 'expo-router/entry'

// The libraries' own messages don't say what is missing, or come only once a clip is opened.
if (__DEV__) {
  const modules = ['PeltoPlayback', 'PeltoText', 'PeltoStorage']
  const missing = modules.filter((name) => !requireOptionalNativeModule(name))
  if (missing.length > 0) {
    console.error(
      `This build lacks ${missing.join(', ')}: see docs/build-for-a-phone.md for what doesn't work without.`,
    )
  }
}
