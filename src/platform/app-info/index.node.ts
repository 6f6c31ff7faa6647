import type { AppInfo } from './contract'

export const appInfo: AppInfo = {
  applicationId: 'app.pelto.mobile',
  nativeVersion: '1.4.0',
  nativeBuild: '57',
  embeddedManifest: null,
  config: { version: '1.4.0' },
}
