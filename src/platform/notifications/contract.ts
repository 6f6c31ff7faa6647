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
  /** Those that fire while the application is open get a banner, a list entry and sound too. */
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

/** Nothing where the system has no such service. The answer holds for the whole process. */
export type LoadNotificationsModule = () => NotificationService | undefined
