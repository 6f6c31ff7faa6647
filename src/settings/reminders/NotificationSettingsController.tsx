import { loadNotificationsModule } from '@/platform/notifications'
import { NotificationSettingsScreen } from './NotificationSettingsScreen'
import { useReminderPreferences } from './useReminderPreferences'

export function NotificationSettingsController({ onBack }: { onBack: () => void }) {
  const { value, update } = useReminderPreferences()
  // The rows show what is stored, so a change that fails shows as none.
  const change = (...how: Parameters<typeof update>) => void update(...how).catch(() => {})
  return (
    <NotificationSettingsScreen
      {...value}
      available={loadNotificationsModule() !== undefined}
      onToggleDaily={(on) => change({ dailyEnabled: on }, { requestPermission: on })}
      onChangeTime={(dailyTime) => change({ dailyTime })}
      onToggleStreak={(on) => change({ streakEnabled: on }, { requestPermission: on })}
      onBack={onBack}
    />
  )
}
