import { Card } from 'heroui-native/card'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { Input } from '@/ui/Input'
import { InlineNotice } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { Text } from '@/ui/Text'
import { useTimeZoneSetting, type TimeZoneSetting } from './useTimeZoneSetting'

export function TimeZoneScreen({ spaceId, onBack }: { spaceId: string; onBack: () => void }) {
  useTranslation()
  return <TimeZoneForm {...useTimeZoneSetting(spaceId)} onBack={onBack} />
}

export function TimeZoneForm(props: TimeZoneSetting & { onBack: () => void }) {
  const { preference, draft, saving, notice, error } = props
  const save = () => void props.save()
  return (
    <SettingsPage
      title={t('学习日时区')}
      backLabel={t('返回')}
      backDisabled={saving}
      onBack={props.onBack}
      action={{
        label: saving ? t('正在保存…') : t('保存'),
        disabled: saving || !preference || !draft.trim(),
        onPress: save,
      }}
    >
      <Text typography="footnote" className="px-2 text-ink-tertiary">
        {t('用于计算每日目标和连续学习天数。')}
      </Text>
      {preference && (
        <>
          <Card variant="secondary" className="rounded-group">
            <Card.Body className="gap-1">
              <Card.Title>{t('当前有效：') + preference.timeZone}</Card.Title>
              <Card.Description>
                {preference.pendingTimeZone
                  ? t('待生效：{{v0}}', { v0: preference.pendingTimeZone })
                  : t('当前没有待生效修改。')}
              </Card.Description>
            </Card.Body>
          </Card>
          <View className="gap-2">
            <Text typography="caption" weight="semibold" className="px-2 text-ink-tertiary">
              {t('IANA 时区')}
            </Text>
            <Input
              aria-label={t('IANA 时区')}
              autoCapitalize="none"
              autoCorrect={false}
              placeholder="Asia/Shanghai"
              editable={!saving}
              value={draft}
              onChangeText={props.setDraft}
              onSubmitEditing={save}
            />
            <AppButton
              variant="secondary"
              className="mt-1"
              isDisabled={saving}
              onPress={props.useDeviceZone}
            >
              {t('使用设备当前时区')}
            </AppButton>
          </View>
        </>
      )}
      {notice && <InlineNotice tone="success">{notice}</InlineNotice>}
      {error && <InlineNotice>{error}</InlineNotice>}
    </SettingsPage>
  )
}
