import { quietly } from '@/lib/quietly'
import { t } from '@/i18n/translator'
import { asRecord } from '@/lib/valueChecks'
import { loadNotificationsModule } from '@/platform/notifications'
import type { NotificationPermission, NotificationService } from '@/platform/notifications/contract'
import { buildStage0LocalSchedules } from './buildStage0LocalSchedules'
import type { ReminderPreferences } from './reminderPreferences'

// Nothing here fails: a reminder that can't be had is no reason to trouble the learner.

export type ReminderPermission = 'granted' | 'denied' | 'undetermined' | 'unavailable'

const CHANNEL_ID = 'mivelo-reminders'

let isPresentationConfigured = false
let hasChannel = false
let lastSync: Promise<unknown> = Promise.resolve()

export function configureNotificationPresentation(): void {
  if (isPresentationConfigured) return
  isPresentationConfigured = true
  quietly(() => loadNotificationsModule()?.presentInForeground())
}

export function getReminderPermissionStatus(): Promise<ReminderPermission> {
  return withService('unavailable', async (service) => permissionOf(await service.readPermission()))
}

export function requestReminderPermission(): Promise<ReminderPermission> {
  return withService('unavailable', async (service) => {
    await ensureAndroidChannel(service) // Android asks only for an application that has one
    return permissionOf(await service.askPermission())
  })
}

/** Replaces all that is scheduled by the plan for this record, and gives how many that are. */
export function syncScheduledReminders(
  preferences: ReminderPreferences,
  now = Date.now(),
): Promise<number> {
  const replace = async (service: NotificationService) => {
    const isGranted = (await getReminderPermissionStatus()) === 'granted'
    if (isGranted) await ensureAndroidChannel(service)
    await service.cancelAll()
    const plan = isGranted ? buildStage0LocalSchedules(preferences, now) : []
    for (const { route, kind, ...reminder } of plan) {
      await service.schedule({ ...reminder, data: { route, kind }, channelId: CHANNEL_ID })
    }
    return plan.length
  }
  // One after another, or an older plan could be scheduled after the newer one has cancelled it.
  const sync = lastSync.then(() => withService(0, replace))
  lastSync = sync
  return sync
}

export function subscribeNotificationResponses(onRoute: (route: string) => void): () => void {
  const stop = quietly(() =>
    loadNotificationsModule()?.subscribeTaps((data) => {
      const { route } = asRecord(data)
      if (typeof route === 'string' && route.startsWith('/')) onRoute(route)
    }),
  )
  return stop ?? (() => {})
}

async function ensureAndroidChannel(service: NotificationService): Promise<void> {
  hasChannel ||= await service.setUpChannel({ id: CHANNEL_ID, name: t('学习提醒') }).then(
    () => true,
    () => false,
  )
}

async function withService<T>(
  otherwise: T,
  work: (service: NotificationService) => Promise<T>,
): Promise<T> {
  const service = loadNotificationsModule()
  return service ? work(service).catch(() => otherwise) : otherwise
}

function permissionOf({ granted, canAskAgain }: NotificationPermission): ReminderPermission {
  if (granted) return 'granted'
  return canAskAgain ? 'undetermined' : 'denied'
}
