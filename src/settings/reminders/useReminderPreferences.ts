import { useResource } from '@/lib/state/screenBindings'
import {
  getReminderPermissionStatus,
  requestReminderPermission,
  syncScheduledReminders,
  type ReminderPermission,
} from './reminderNotifications'
import {
  DEFAULT_REMINDER_PREFERENCES,
  reminderPreferences,
  type ReminderPreferences,
} from './reminderPreferences'

type Patch = Partial<ReminderPreferences>

/** The changes reject only when the record can't be stored, and then ask and schedule nothing. */
export function useReminderPreferences() {
  const { data } = useResource(reminderPreferences)
  return {
    value: data?.value ?? DEFAULT_REMINDER_PREFERENCES,
    ready: data !== null,
    update,
    requestPermissionAndSync,
  }
}

async function update(
  patch: Patch,
  { requestPermission = false } = {},
): Promise<ReminderPreferences> {
  const next = await store(patch)
  if (requestPermission && (await getReminderPermissionStatus()) === 'undetermined') {
    await requestReminderPermission()
  }
  // Not `next`: another change may have come while the system was asked.
  await syncScheduledReminders(await reminderPreferences.get())
  return next
}

async function requestPermissionAndSync(patch: Patch): Promise<ReminderPermission> {
  await store({ ...patch, primerSeen: true, lastActiveAtMs: Date.now() })
  const permission = await requestReminderPermission()
  // The learner may have thought better of it while the system was asking.
  if (permission === 'granted') await syncScheduledReminders(await reminderPreferences.get())
  return permission
}

let lastWrite: Promise<unknown> = Promise.resolve()

/** Merges into what is stored and not into what a screen shows, which may still be the defaults. */
function store(patch: Patch): Promise<ReminderPreferences> {
  const write = lastWrite.then(async () => {
    const next = { ...(await reminderPreferences.get()), ...patch }
    await reminderPreferences.set(next).commit()
    return next
  })
  lastWrite = write.catch(() => {})
  return write
}
