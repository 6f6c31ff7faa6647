import { requireOptionalNativeModule } from 'expo'
import { applicationId, nativeApplicationVersion, nativeBuildVersion } from 'expo-application'
import Constants from 'expo-constants'
import type { AppInfo } from './contract'

// `Constants` shows the manifest of a running update instead of the one in the native build.
const native = requireOptionalNativeModule<{ manifest?: unknown }>('ExponentConstants')

export const appInfo: AppInfo = {
  applicationId,
  nativeVersion: nativeApplicationVersion,
  nativeBuild: nativeBuildVersion,
  embeddedManifest: native?.manifest ?? null,
  config: Constants.expoConfig ?? {},
}
