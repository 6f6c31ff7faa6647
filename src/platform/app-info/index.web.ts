import Constants from 'expo-constants'
import type { AppInfo } from './contract'

export const appInfo: AppInfo = {
  applicationId: null,
  nativeVersion: null,
  nativeBuild: null,
  embeddedManifest: null,
  config: Constants.expoConfig ?? {},
}
