import { useEffect, useId, useSyncExternalStore, type ReactNode } from 'react'
import { View } from 'react-native'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { cn } from './classNames'
import { ModalFocus, type ModalFocusProps } from './ModalFocus'

type PortalWindowProps = ModalFocusProps & {
  /** What a screen reader calls it. */
  label: string
  onEscape: () => void
}

const NONE: readonly string[] = []
const store = createSnapshotStore({ windows: NONE })
const useWindows = () => useSyncExternalStore(store.subscribe, store.getSnapshot).windows

/** Fills the screen from the kit's portal. Of several, a screen reader finds only the last. */
export function PortalWindow({ label, className, ...window }: PortalWindowProps) {
  const { active = true } = window
  const id = useId()
  const isCovered = useWindows().slice(0, -1).includes(id)
  useEffect(() => {
    if (!active) return
    store.update({ windows: [...store.getSnapshot().windows, id] })
    return () => store.update({ windows: store.getSnapshot().windows.filter((it) => it !== id) })
  }, [active, id])
  return (
    <ModalFocus
      role="dialog"
      aria-modal
      aria-label={label}
      aria-hidden={isCovered}
      className={cn('absolute inset-0', className)}
      {...window}
    />
  )
}

/** Everything below those windows. Android has no property for them, and would read on here. */
export function BelowPortal({ children }: { children: ReactNode }) {
  const isCovered = useWindows().length > 0
  return (
    // Not collapsable, or a phone would take every screen out and put it back as soon as this is hidden.
    <View collapsable={false} className="flex-1" aria-hidden={isCovered}>
      {children}
    </View>
  )
}
