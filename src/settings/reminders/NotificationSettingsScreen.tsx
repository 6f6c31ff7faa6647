import { t, useTranslation } from '@/i18n/translator'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'
import { REMINDER_SLOTS } from './reminderPreferences'

export type NotificationSettingsScreenProps = {
  dailyEnabled: boolean
  dailyTime: string
  streakEnabled: boolean
  /** Whether this device can show reminders at all. */
  available?: boolean
  /** The system doesn't let the application remind. */
  refused?: boolean
  onToggleDaily: (on: boolean) => void
  onChangeTime: (time: string) => void
  onToggleStreak: (on: boolean) => void
  onBack: () => void
}

export function NotificationSettingsScreen(props: NotificationSettingsScreenProps) {
  const { dailyEnabled, dailyTime, streakEnabled, available = true, refused } = props
  useTranslation()
  return (
    <SettingsPage title={t('学习提醒')} backLabel={t('返回')} onBack={props.onBack}>
      <SettingsSection title={t('日常')} dividerInset="bare-icon">
        <SettingsRow
          icon="status.bell"
          iconTone="brand"
          label={t('每日复习')}
          checked={dailyEnabled}
          onPress={() => props.onToggleDaily(!dailyEnabled)}
        />
        <SettingsRow
          icon="status.clock"
          label={t('提醒时间')}
          value={dailyTime}
          valueTone="highlight"
          disabled={!dailyEnabled}
          onPress={() => props.onChangeTime(nextSlotTime(dailyTime))}
        />
      </SettingsSection>
      <SettingsSection title={t('其他')} dividerInset="bare-icon">
        <SettingsRow
          icon="status.flame"
          iconTone="brand"
          label={t('连胜提醒')}
          description={t('当日未打卡时 22:00 提醒')}
          checked={streakEnabled}
          onPress={() => props.onToggleStreak(!streakEnabled)}
        />
      </SettingsSection>
      {!available && (
        <Text typography="footnote" className="px-2 text-ink-secondary">
          {t('这里无法显示提醒。提醒只在手机 App 中可用。')}
        </Text>
      )}
      {refused && (dailyEnabled || streakEnabled) && (
        <Text typography="footnote" className="px-2 text-ink-secondary">
          {t('手机尚未允许 mivelo 发送通知。请在系统设置中允许，才能收到提醒。')}
        </Text>
      )}
    </SettingsPage>
  )
}

/** After the last slot, and after a time that is no slot, comes the first. */
function nextSlotTime(current: string): string {
  const next = REMINDER_SLOTS.findIndex(({ time }) => time === current) + 1
  return (REMINDER_SLOTS[next] ?? REMINDER_SLOTS[0]).time
}
