import { t, useTranslation } from '@/i18n/translator'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'

export type LearningPreferencesProps = {
  onDailyTarget: () => void
  onTimeZone: () => void
  onBack: () => void
}

export function LearningPreferences(props: LearningPreferencesProps) {
  useTranslation()
  return (
    <SettingsPage title={t('学习偏好')} backLabel={t('返回我的')} onBack={props.onBack}>
      <SettingsSection title={t('每日目标')}>
        <SettingsRow
          label={t('每日新词目标')}
          description={t('每天新学的词汇数量，不包含到期复习。')}
          onPress={props.onDailyTarget}
        />
        <SettingsRow
          label={t('学习日时区')}
          description={t('用于计算每日目标和连续学习天数。')}
          onPress={props.onTimeZone}
        />
      </SettingsSection>
    </SettingsPage>
  )
}
