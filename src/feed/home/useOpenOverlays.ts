import { useCallback, useState } from 'react'

/** Stands among the page ids for the sheet of the header's capsule. */
export const SCOPE_SHEET = '__scope_sheet__'

/** Which pages have a sheet or a menu open. */
export function useOpenOverlays() {
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set())
  const onOverlayChange = useCallback((id: string, isOpen: boolean) => {
    setOpen((before) => {
      if (before.has(id) === isOpen) return before
      return new Set(isOpen ? [...before, id] : [...before].filter((other) => other !== id))
    })
  }, [])
  const onSheetChange = useCallback(
    (isOpen: boolean) => onOverlayChange(SCOPE_SHEET, isOpen),
    [onOverlayChange],
  )
  return { open, onOverlayChange, onSheetChange }
}
