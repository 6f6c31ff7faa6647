import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { appEnvironment, browserApp } from '@/config/appEnvironment'
import { CourseMediaCache } from '@/course/content/CourseMediaCache'
import { preloadCourseSpeech } from '@/course/content/courseSpeech'
import { courseVideoPreloadWindow } from '@/course/content/courseVideo'
import type { CourseCard } from '@/course/model/CourseCard'
import type { HostContext } from '../host/HostContext'
import { transcriptQueryOf } from '../host/nativeMedia'

type Preloads = Pick<HostContext, 'lesson' | 'spaceId' | 'tickets'> & {
  /** The page is loaded or loading, on the screen in front. */
  shown: boolean
  /** The page is shown, and nothing covers it. */
  active: boolean
  overlayOpen: boolean
}

/** Fetches ahead of the page: the sounds of two cards, two videos, and the words of the next one. */
export function usePreloads({ lesson, spaceId, tickets, shown, active, overlayOpen }: Preloads) {
  const client = useQueryClient()
  const { cards } = lesson
  const [videos] = useState(() =>
    browserApp
      ? undefined
      : new CourseMediaCache(appEnvironment.mediaWorkerBaseUrl, courseVideoPreloadWindow(cards, 0)),
  )
  useEffect(() => {
    if (!shown) return
    videos?.start(tickets.resolveSource)
    return () => videos?.stop()
  }, [videos, tickets, shown])

  const speech = useRef<AbortController>(undefined)
  useEffect(() => (active ? () => speech.current?.abort() : undefined), [active])

  async function preloadSpeech(index: number): Promise<void> {
    const { signal } = (speech.current = new AbortController())
    for (const card of cards.slice(index, index + 2))
      await preloadCourseSpeech(card, signal, lesson.id)
  }

  return {
    abortSpeech: () => speech.current?.abort(),
    /** Without a card, nothing more is needed. */
    from(card: CourseCard | undefined): void {
      const index = card ? cards.indexOf(card) : cards.length
      speech.current?.abort()
      if (active) void preloadSpeech(index)
      videos?.prioritize(courseVideoPreloadWindow(cards, index))
      const [next] = courseVideoPreloadWindow(cards, index + 1)
      if (videos && next && shown && !overlayOpen)
        void client.prefetchQuery(transcriptQueryOf(next, { spaceId, tickets }))
    },
  }
}
