import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { startReminderLifecycle } from './startReminderLifecycle'

export function ReminderLifecycleController() {
  const router = useRouter()
  useEffect(() => startReminderLifecycle((route) => router.push(route)), [router])
  return null
}
