import { useEffect } from 'react'
import { retainStudyEntry } from '@/dictionary/store/studyCache'

/** Keeps the cached entries of these words from being trimmed while a screen shows them. */
export function useRetainedEntries(identityIds: readonly string[]): void {
  const key = JSON.stringify(identityIds)
  useEffect(() => {
    const releases = (JSON.parse(key) as string[]).map((id) => retainStudyEntry(id))
    return () => releases.forEach((release) => release())
  }, [key])
}
