import { requireOptionalNativeModule } from 'expo'
import type * as Client from 'expo-notifications'
import type { LoadNotificationsModule, NotificationService } from './contract'
import { subscribeTaps } from './subscribeTaps'

const NATIVE_PARTS = ['ExpoNotificationPermissionsModule', 'ExpoNotificationsHandlerModule']

let loaded: { service: NotificationService | undefined } | undefined

export const loadNotificationsModule: LoadNotificationsModule = () => {
  loaded ??= { service: load() }
  return loaded.service
}

function load(): NotificationService | undefined {
  try {
    if (!NATIVE_PARTS.every((name) => requireOptionalNativeModule(name))) return undefined
    // expo-notifications 58 throws while it loads in an installation that lacks its native parts. Once it
    // doesn't, it can be imported.
    return serviceOf(require('expo-notifications') as typeof Client)
  } catch {
    return undefined
  }
}

function serviceOf(client: typeof Client): NotificationService {
  return {
    presentInForeground: () =>
      client.setNotificationHandler({
        handleNotification: async () => ({
          shouldShowBanner: true,
          shouldShowList: true,
          shouldPlaySound: true,
          shouldSetBadge: false,
        }),
      }),
    readPermission: () => client.getPermissionsAsync(),
    askPermission: () => client.requestPermissionsAsync(),
    async setUpChannel({ id, name }) {
      const importance = client.AndroidImportance.DEFAULT
      await client.setNotificationChannelAsync(id, { name, importance, sound: 'default' })
    },
    cancelAll: () => client.cancelAllScheduledNotificationsAsync(),
    async schedule({ id, title, body, data, fireAtMs, channelId }) {
      await client.scheduleNotificationAsync({
        identifier: id,
        content: { title, body, sound: 'default', data },
        trigger: { type: client.SchedulableTriggerInputTypes.DATE, date: fireAtMs, channelId },
      })
    },
    subscribeTaps: (listener) => subscribeTaps(client, listener),
  }
}
