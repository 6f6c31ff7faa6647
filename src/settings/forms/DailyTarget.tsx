import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Input } from '@/ui/Input'
import { FieldError } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'

export type DailyTargetProps = {
  value: string
  busy: boolean
  saved: boolean
  error: string | null
  title?: string
  description?: string
  label?: string
  onChange: (text: string) => void
  onSave: () => void
  onBack: () => void
}

export function DailyTarget(props: DailyTargetProps) {
  useTranslation()
  const { value, busy, saved, error, label = t('每天新学数量') } = props
  return (
    <SettingsPage
      title={props.title ?? t('每日新词目标')}
      backLabel={t('返回')}
      onBack={props.onBack}
      action={{
        label: busy ? t('正在保存…') : t('保存'),
        disabled: busy || !value.trim(),
        onPress: props.onSave,
      }}
    >
      <Text typography="footnote" className="px-2 text-ink-tertiary">
        {props.description ?? t('每天新学的词汇数量，不包含到期复习。')}
      </Text>
      <SettingsSection>
        <View className="gap-2 px-cell-inset py-3">
          <Text typography="caption" weight="semibold" className="text-ink-tertiary">
            {label}
          </Text>
          <Input
            aria-label={label}
            inputMode="numeric"
            className="tabular-nums"
            editable={!busy}
            value={value}
            onChangeText={props.onChange}
            onSubmitEditing={props.onSave}
          />
        </View>
      </SettingsSection>
      {saved && (
        <Text typography="footnote" aria-live="polite" className="px-2 text-known-text">
          {t('目标已保存')}
        </Text>
      )}
      {error && <FieldError>{error}</FieldError>}
    </SettingsPage>
  )
}
