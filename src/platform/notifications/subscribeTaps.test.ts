import type { NotificationResponse } from 'expo-notifications'
import { expect, it } from 'vitest'
import { subscribeTaps } from './subscribeTaps'

const tapOn = (id: string, hour: number) =>
  ({
    notification: {
      date: Date.UTC(2024, 4, 1, hour),
      request: { identifier: id, content: { data: `${id} at ${hour}` } },
    },
  }) as unknown as NotificationResponse

it('tells of each tap once, though a phone keeps and sends the one during the start', () => {
  let kept: NotificationResponse | null = tapOn('daily-1', 9)
  let send = (_tap: NotificationResponse) => {}
  const told: unknown[] = []
  subscribeTaps(
    {
      addNotificationResponseReceivedListener(listener) {
        send = listener
        return { remove() {} }
      },
      getLastNotificationResponse: () => kept,
      clearLastNotificationResponse: () => void (kept = null),
    },
    (data) => told.push(data),
  )
  send(tapOn('daily-1', 9))
  send(tapOn('daily-1', 18)) // its time was changed on the same day
  send(tapOn('daily-2', 18))
  expect(told).toEqual(['daily-1 at 9', 'daily-1 at 18', 'daily-2 at 18'])
  expect(kept).toBeNull()
})
