import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { createSnapshotStore } from '@/lib/state/snapshotStore'

const store = createSnapshotStore<{ roots: readonly object[] }>({ roots: [] })

/**
 * Android makes the screens anew when the size of texts is changed, and takes the old ones away only
 * after that. Both would hold the same session, and the old ones end it. So the new ones wait.
 */
export function useIsOnlyRoot(): boolean {
  const [own] = useState(() => ({}))
  const { roots } = useSyncExternalStore(store.subscribe, store.getSnapshot, store.getSnapshot)
  useLayoutEffect(() => {
    store.update({ roots: [...store.getSnapshot().roots, own] })
    return () => store.update({ roots: store.getSnapshot().roots.filter((root) => root !== own) })
  }, [own])
  return roots.length === 0 || roots[0] === own
}
