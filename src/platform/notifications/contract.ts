export type NotificationPermission = { granted: boolean; canAskAgain: boolean }

export type ScheduledNotification = {
  id: string
  title: string
  body: string
  /** Comes back with a tap. */
  data: Record<string, string>
  fireAtMs: number
  channelId: string
}

/** Notifications that the device shows by itself at a set time, each with the default sound. */
export type NotificationService = {
  /** Shows reminders also while the application is open: with a banner, a list entry and sound. */
  presentInForeground(): void
  readPermission(): Promise<NotificationPermission>
  askPermission(): Promise<NotificationPermission>
  /** Does nothing on a system without channels. */
  setUpChannel(channel: { id: string; name: string }): Promise<void>
  cancelAll(): Promise<void>
  schedule(notification: ScheduledNotification): Promise<void>
  /** Also tells, once, of the tap that started the application. */
  subscribeTaps(listener: (data: unknown) => void): () => void
}

/** Undefined where the system has no such service. The answer holds for the whole process. */
export type LoadNotificationsModule = () => NotificationService | undefined
