import type * as Client from 'expo-notifications'

type Taps = Pick<
  typeof Client,
  | 'addNotificationResponseReceivedListener'
  | 'clearLastNotificationResponse'
  | 'getLastNotificationResponse'
>

/** Tells of each tap once, also of the one that started the application. */
export function subscribeTaps(client: Taps, listener: (data: unknown) => void): () => void {
  let lastTap: string | undefined
  const report = ({ notification: { date, request } }: Client.NotificationResponse) => {
    client.clearLastNotificationResponse() // or the next subscriber would hear of it again
    // A tap during the start is kept, and sent as well. A reminder that is planned anew for another
    // time of the same day has the same name.
    const tap = `${request.identifier} ${date}`
    if (tap === lastTap) return
    lastTap = tap
    listener(request.content.data)
  }
  const subscription = client.addNotificationResponseReceivedListener(report)
  const starting = client.getLastNotificationResponse()
  if (starting) report(starting)
  return () => subscription.remove()
}
