import { useEffect, useRef, type ReactNode } from 'react'

/** Rises from the bottom. Escape and a tap beside it ask to close it. */
export function Sheet({
  label,
  onClose,
  children,
}: {
  label: string
  onClose(): void
  children: ReactNode
}) {
  const dialog = useRef<HTMLDialogElement>(null)
  useEffect(() => {
    const opener = document.activeElement as HTMLElement | null
    dialog.current?.showModal()
    // Not its first button, which a browser would put a ring around, also after a tap.
    dialog.current?.focus()
    // A dialog that is removed while it is open doesn't give the focus back by itself.
    return () => queueMicrotask(() => opener?.focus())
  }, [])
  return (
    <dialog
      ref={dialog}
      aria-label={label}
      tabIndex={-1}
      onClose={onClose}
      onClick={({ target, currentTarget }) => target === currentTarget && onClose()}
    >
      <div className="sheet">{children}</div>
    </dialog>
  )
}
