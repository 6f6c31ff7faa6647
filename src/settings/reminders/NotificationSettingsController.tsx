import { useEffect, useState } from 'react'
import { appState } from '@/platform/app-state'
import { loadNotificationsModule } from '@/platform/notifications'
import { NotificationSettingsScreen } from './NotificationSettingsScreen'
import { getReminderPermissionStatus, type ReminderPermission } from './reminderNotifications'
import { useReminderPreferences } from './useReminderPreferences'

export function NotificationSettingsController({ onBack }: { onBack: () => void }) {
  const { value, update } = useReminderPreferences()
  const [permission, setPermission] = usePermission()
  const change = async (...how: Parameters<typeof update>) => {
    if (permission === 'undetermined') setPermission(undefined) // the system may be asking now
    // The rows show what is stored, so a change that fails shows as none.
    await update(...how).catch(() => {})
    setPermission(await getReminderPermissionStatus())
  }
  return (
    <NotificationSettingsScreen
      {...value}
      available={loadNotificationsModule() !== undefined}
      refused={permission === 'denied' || permission === 'undetermined'}
      onToggleDaily={(on) => void change({ dailyEnabled: on }, { requestPermission: on })}
      onChangeTime={(dailyTime) => void change({ dailyTime })}
      onToggleStreak={(on) => void change({ streakEnabled: on }, { requestPermission: on })}
      onBack={onBack}
    />
  )
}

function usePermission() {
  const [permission, setPermission] = useState<ReminderPermission>()
  useEffect(() => {
    const read = () => void getReminderPermissionStatus().then(setPermission)
    read()
    // The learner may come back from the system's settings.
    return appState.subscribe((state) => state === 'active' && read())
  }, [])
  return [permission, setPermission] as const
}
