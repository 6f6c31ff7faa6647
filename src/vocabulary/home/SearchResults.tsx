import { useDeferredValue, useMemo } from 'react'
import { VocabularyList, type VocabularyListProps } from './VocabularyList'

/** Each batch is drawn in one go, and a key that comes meanwhile waits for its end. */
const ROWS_AT_ONCE = 4

/** Drawn after the field, and given up for the next key: a letter never waits for the rows. */
export function SearchResults(given: Omit<VocabularyListProps, 'name' | 'isShown'>) {
  const props = useDeferredValue(given)
  return useMemo(
    () => <VocabularyList {...props} name="search" isShown rowsAtOnce={ROWS_AT_ONCE} />,
    [props],
  )
}
