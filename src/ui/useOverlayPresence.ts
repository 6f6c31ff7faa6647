import { useCallback, useState } from 'react'

/** Keeps an overlay mounted until its way out has ended. Hand `onClosed` to the overlay. */
export function useOverlayPresence(open: boolean): { mounted: boolean; onClosed: () => void } {
  const [record, setRecord] = useState({ open, mounted: open })
  if (record.open !== open) setRecord({ open, mounted: open || record.mounted })
  const onClosed = useCallback(() => setRecord((now) => ({ ...now, mounted: false })), [])
  return { mounted: open || record.mounted, onClosed }
}
