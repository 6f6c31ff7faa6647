import { View } from 'react-native'
import type { InterfaceLanguageOption } from '@/i18n/languages'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { InlineNotice } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'

export type InterfaceLanguageProps = {
  options: readonly InterfaceLanguageOption[]
  /** The chosen one; empty while nobody knows. */
  language: string
  /** A choice is being saved. */
  busy: boolean
  loading: boolean
  /** There is something to save. */
  changed: boolean
  error: string | null
  onSelect: (languageTag: string) => void
  onSave: () => void
  onBack: () => void
  onRetry: () => void
}

export function InterfaceLanguage(props: InterfaceLanguageProps) {
  const { options, language, busy, loading, changed, error } = props
  useTranslation()
  const isOffered = options.some(({ languageTag }) => languageTag === language)
  return (
    <SettingsPage
      title={t('使用语言')}
      backLabel={t('返回设置')}
      onBack={props.onBack}
      backDisabled={busy}
      action={{
        label: busy ? t('正在保存…') : t('保存'),
        onPress: props.onSave,
        disabled: busy || loading || !changed || !isOffered,
      }}
    >
      <Text typography="detail" className="px-2 text-ink-tertiary">
        {t('界面、字幕翻译和释义会使用这门语言。')}
      </Text>
      {error && (
        <View className="gap-3">
          <InlineNotice>{error}</InlineNotice>
          <AppButton variant="outline" isDisabled={busy || loading} onPress={props.onRetry}>
            {t('重试')}
          </AppButton>
        </View>
      )}
      <View>
        <SettingsSection question={t('使用语言')}>
          {options.map(({ languageTag, displayName }) => (
            <SettingsRow
              key={languageTag}
              label={displayName}
              selected={languageTag === language}
              disabled={busy || loading}
              onPress={() => props.onSelect(languageTag)}
            />
          ))}
        </SettingsSection>
        <View className="absolute inset-x-cell-inset bottom-0">
          <AwaitingIndicator active={loading} />
        </View>
      </View>
    </SettingsPage>
  )
}
