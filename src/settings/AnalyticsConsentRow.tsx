import { useSyncExternalStore } from 'react'
import { t, useTranslation } from '@/i18n/translator'
import {
  analyticsAvailable,
  analyticsConsent,
  setAnalyticsConsent,
  subscribeAnalyticsConsent,
} from '@/lib/reporting/productAnalytics'
import { SettingsRow, type SettingsRowProps } from '@/ui/settings-kit/SettingsRow'

/** Lets the learner, signed in or not, decide whether their use of the application is counted. */
export function ProductAnalyticsPreference({ iconStyle }: Pick<SettingsRowProps, 'iconStyle'>) {
  useTranslation()
  const consent = useSyncExternalStore(
    subscribeAnalyticsConsent,
    analyticsConsent,
    analyticsConsent,
  )
  if (!analyticsAvailable) return null
  return (
    <SettingsRow
      label={t('分享使用数据')}
      description={t('帮助改进视频、课程和复习体验')}
      icon={iconStyle && iconStyle !== 'legacy-beige' ? 'target.info' : undefined}
      iconStyle={iconStyle}
      iconTone="neutral"
      chevron={false}
      checked={consent === true}
      disabled={consent === undefined}
      onPress={() => setAnalyticsConsent(!consent)}
    />
  )
}
