import { appState } from '@/platform/app-state'
import {
  configureNotificationPresentation,
  subscribeNotificationResponses,
  syncScheduledReminders,
} from './reminderNotifications'
import { reminderPreferences } from './reminderPreferences'

const TAP_ROUTES = ['/clips', '/preferences/reminders']

/** Plans the week anew whenever the learner comes back, and follows a tap on a reminder. */
export function startReminderLifecycle(open: (route: string) => void): () => void {
  configureNotificationPresentation()
  void resynchronize()
  const stops = [
    appState.subscribe((state) => state === 'active' && resynchronize()),
    subscribeNotificationResponses((route) => TAP_ROUTES.includes(route) && open(route)),
  ]
  return () => stops.forEach((stop) => stop())
}

async function resynchronize(): Promise<void> {
  const stored = await reminderPreferences.get().catch(() => undefined) // what is scheduled stays
  if (stored) await syncScheduledReminders({ ...stored, lastActiveAtMs: Date.now() })
}
