import { t, type SourceText } from '@/i18n/translator'
import { nativeUpdateCtaKind, type NativeUpdateCtaKind } from './updateLinks'
import { updatesByReload } from './updatesByReload'

const LABELS: Record<NativeUpdateCtaKind, SourceText> = {
  google_play: '前往 Google Play 更新',
  android_apk: '下载最新安装包',
  testflight: '前往 TestFlight 更新',
  app_store: '前往 App Store 更新',
  generic: '前往更新',
}

/** Says what the learner finds behind the link. */
export const updateActionLabel = (platform: string | null, url: string): string =>
  t(updatesByReload ? '重新加载' : LABELS[nativeUpdateCtaKind(platform, url)])
