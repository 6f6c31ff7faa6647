import { useEffect, type ReactNode } from 'react'
import { screenReader } from '@/platform/screen-reader'

/** For what a learner has to hear of without looking for it. Give the text `aria-live` as well. */
export function useAnnouncement(text: ReactNode): void {
  useEffect(() => {
    if (typeof text === 'string' && text) screenReader.announce(text)
  }, [text])
}
