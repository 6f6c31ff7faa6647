import { useLayoutEffect, useSyncExternalStore } from 'react'
import type { ComponentType } from 'react'
import { View } from 'react-native'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { ServiceErrorScreen } from '@/ui/errors/ServiceErrorScreen'

type Load<Props> =
  | { status: 'absent' | 'loading' }
  | { status: 'failed'; error: Error }
  | { status: 'loaded'; Screen: ComponentType<Props> }

export type LazyScreen<Props> = ComponentType<Props> & {
  /** Loads the screen before it is asked for. Never fails: whoever opens it then tries again. */
  preload(): Promise<void>
}

/**
 * A screen whose code is no part of the first script. Once loaded, it is drawn at once like any
 * other. React's own `lazy` would hold it back for 300 ms, and could never try again after a failure.
 */
export function lazyScreen<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): LazyScreen<Props> {
  const store = createSnapshotStore<{ now: Load<Props> }>({ now: { status: 'absent' } })
  const getLoad = () => store.getSnapshot().now

  async function preload(): Promise<void> {
    const { status } = getLoad()
    if (status === 'loading' || status === 'loaded') return
    store.update({ now: { status: 'loading' } })
    try {
      store.update({ now: { status: 'loaded', Screen: await load() } })
    } catch (error) {
      store.update({ now: { status: 'failed', error: error as Error } })
    }
  }

  function Lazy(props: Props) {
    const now = useSyncExternalStore(store.subscribe, getLoad, getLoad)
    // Before the first paint, so that an earlier failure isn't seen while it is tried again.
    useLayoutEffect(() => void preload(), [])
    if (now.status === 'loaded') return <now.Screen {...props} />
    if (now.status === 'failed') return <ServiceErrorScreen error={now.error} onRetry={preload} />
    return (
      <View className="flex-1 bg-canvas">
        <AwaitingIndicator />
      </View>
    )
  }

  return Object.assign(Lazy, { preload })
}
