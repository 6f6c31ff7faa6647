import { useEffect } from 'react'
import { retainStudyEntries } from '@/dictionary/store/studyCache'

/** Keeps the cached entries of these words from being trimmed while a screen shows them. */
export function useRetainedEntries(identityIds: readonly string[]): void {
  const key = JSON.stringify(identityIds)
  useEffect(() => retainStudyEntries(JSON.parse(key) as string[]), [key])
}
