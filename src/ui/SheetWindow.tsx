import type { ReactNode } from 'react'
import { PortalWindow } from './PortalWindow'
import { useBackKey } from './useBackKey'

type SheetWindowProps = {
  /** What a screen reader calls it. */
  label: string
  /** False on its way out: the back button is still taken, and asks for nothing. */
  isOpen?: boolean
  onRequestClose: () => void
  /** Its first control gets the focus, and not the sheet as a whole. */
  focusFirst?: boolean
  children?: ReactNode
}

/** Covers the screen from the kit's portal, and holds a sheet at its lower edge. */
export function SheetWindow(props: SheetWindowProps) {
  const { label, isOpen = true, onRequestClose, focusFirst, children } = props
  const requestClose = () => {
    if (isOpen) onRequestClose()
  }
  useBackKey(true, requestClose)
  return (
    <PortalWindow
      label={label}
      active={isOpen}
      focusFirst={focusFirst}
      className="justify-end overflow-hidden"
      onEscape={requestClose}
      onAccessibilityEscape={requestClose}
    >
      {children}
    </PortalWindow>
  )
}
