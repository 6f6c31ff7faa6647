import type {
  LoadNotificationsModule,
  NotificationPermission,
  NotificationService,
  ScheduledNotification,
} from './contract'

const initial = () => ({
  available: true,
  permission: { granted: false, canAskAgain: true } as NotificationPermission,
  /** What the learner answers when the system asks. */
  allows: true,
  timesAsked: 0,
  channels: [] as string[],
  scheduled: [] as ScheduledNotification[],
})

/** The system's side, for tests to set and to look at. */
export const notificationCenter = initial()
export const resetNotificationCenter = () => void Object.assign(notificationCenter, initial())

const tapListeners = new Set<(data: unknown) => void>()
export const tapNotification = (data: unknown) => tapListeners.forEach((listener) => listener(data))

const service: NotificationService = {
  presentInForeground() {},
  readPermission: async () => notificationCenter.permission,
  async askPermission() {
    notificationCenter.timesAsked += 1
    if (notificationCenter.permission.canAskAgain) {
      notificationCenter.permission = { granted: notificationCenter.allows, canAskAgain: false }
    }
    return notificationCenter.permission
  },
  setUpChannel: async ({ id }) => void notificationCenter.channels.push(id),
  cancelAll: async () => void (notificationCenter.scheduled = []),
  schedule: async (notification) => void notificationCenter.scheduled.push(notification),
  subscribeTaps(listener) {
    tapListeners.add(listener)
    return () => void tapListeners.delete(listener)
  },
}

export const loadNotificationsModule: LoadNotificationsModule = () =>
  notificationCenter.available ? service : undefined
