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
  onToggleDaily: (on: boolean) => void
  onChangeTime: (time: string) => void
  onToggleStreak: (on: boolean) => void
  onBack: () => void
}

// Like the reminders themselves, their settings are written in Simplified Chinese only.
const TEXTS = {
  title: '学习提醒',
  back: '返回',
  everyday: '日常',
  daily: '每日复习',
  time: '提醒时间',
  other: '其他',
  streak: '连胜提醒',
  streakRule: '当日未打卡时 22:00 提醒',
}

export function NotificationSettingsScreen(props: NotificationSettingsScreenProps) {
  const { dailyEnabled, dailyTime, streakEnabled, available = true } = props
  useTranslation()
  return (
    <SettingsPage title={TEXTS.title} backLabel={TEXTS.back} onBack={props.onBack}>
      <SettingsSection title={TEXTS.everyday} dividerInset="bare-icon">
        <SettingsRow
          icon="status.bell"
          iconTone="brand"
          label={TEXTS.daily}
          checked={dailyEnabled}
          onPress={() => props.onToggleDaily(!dailyEnabled)}
        />
        <SettingsRow
          icon="status.clock"
          label={TEXTS.time}
          value={dailyTime}
          valueTone="highlight"
          disabled={!dailyEnabled}
          onPress={() => props.onChangeTime(nextSlotTime(dailyTime))}
        />
      </SettingsSection>
      <SettingsSection title={TEXTS.other} dividerInset="bare-icon">
        <SettingsRow
          icon="status.flame"
          iconTone="brand"
          label={TEXTS.streak}
          description={TEXTS.streakRule}
          checked={streakEnabled}
          onPress={() => props.onToggleStreak(!streakEnabled)}
        />
      </SettingsSection>
      {!available && (
        <Text typography="footnote" className="px-2 text-ink-secondary">
          {t('这里无法显示提醒。提醒只在手机 App 中可用。')}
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
