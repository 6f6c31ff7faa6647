import { useLayoutEffect } from 'react'
import { feeds } from '@/learning/session/feedObservation'
import type { FeedAudience } from '@/learning/session/feedObservation'

type Watching = {
  feedAudience?: FeedAudience
  feedPage?: string
  /** The picture is there, and nothing is in front of it. */
  isSeen: boolean
  canPlay: boolean
  displayed: boolean
  rate: number
}

/** Tells the feed's observation how a page is watched. Outside the feeds it does nothing. */
export function useWatchObservation(watching: Watching) {
  const { feedAudience, feedPage: page, isSeen, canPlay, displayed, rate } = watching
  const feed = feedAudience && page ? feeds[feedAudience] : undefined
  useLayoutEffect(() => {
    if (!feed || !page) return
    if (isSeen) feed.visibleFrame(page)
    if (!canPlay) feed.interrupt(page)
  }, [feed, page, isSeen, canPlay, rate])

  return {
    advance(positionMs: number): void {
      if (!feed || !page || !canPlay || !displayed) return
      feed.visibleFrame(page)
      feed.advance(page, positionMs, performance.now(), rate)
    },
    ended(): void {
      if (page && canPlay) feed?.ended(page)
    },
  }
}
