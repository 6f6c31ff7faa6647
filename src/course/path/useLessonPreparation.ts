import { onlineManager } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { useAppActive } from '@/ui/useAppActive'

const subscribeOnline = (listener: () => void) => onlineManager.subscribe(listener)
const isOnline = () => onlineManager.isOnline()

/** Fetches a lesson before it is asked for, while the application is in front and online. */
export function useLessonPreparation(
  lessonId: string | undefined,
  preloadLesson: (lessonId: string, signal: AbortSignal) => Promise<void>,
): void {
  const isInFront = useAppActive()
  const online = useSyncExternalStore(subscribeOnline, isOnline)
  const preload = useEffectEvent(preloadLesson)
  useEffect(() => {
    if (!lessonId || !isInFront || !online) return
    const preparation = new AbortController()
    preload(lessonId, preparation.signal).catch(() => {}) // opening it fetches what is missing
    return () => preparation.abort()
  }, [lessonId, isInFront, online])
}
