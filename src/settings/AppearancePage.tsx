import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { FieldError } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import type { Appearance } from '@/ui/theme/appearance'

export type AppearancePageProps = {
  appearance: Appearance
  saving: boolean
  /** The last choice could not be saved. */
  failed: boolean
  onChoose: (appearance: Appearance) => void
  onBack: () => void
}

export function AppearancePage(props: AppearancePageProps) {
  const { appearance, saving, failed, onChoose, onBack } = props
  useTranslation()
  const choice = (value: Appearance, label: string) => (
    <SettingsRow
      label={label}
      selected={value === appearance}
      disabled={saving}
      onPress={() => onChoose(value)}
    />
  )
  return (
    <SettingsPage title={t('外观模式')} backLabel={t('返回我的')} onBack={onBack}>
      <View className="gap-3">
        <SettingsSection question={t('外观模式')}>
          {choice('light', t('浅色模式'))}
          {choice('dark', t('深色模式'))}
        </SettingsSection>
        {failed && <FieldError className="px-2">{t('外观设置未能保存，请重试。')}</FieldError>}
      </View>
    </SettingsPage>
  )
}
