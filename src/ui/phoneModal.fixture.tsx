import { useLayoutEffect, useRef, type ReactNode } from 'react'

type SystemWindow = { name: string; requestClose?: () => void }

const CLOSING_MS = 300

/** Each was opened by the one before it. */
let windows: SystemWindow[] = []

/** What a phone does with its windows, and a browser doesn't. */
export const phoneWindows = {
  open: () => windows.map(({ name }) => name),
  /** One that the system opens over the application, and closes by itself. */
  openSystemPage: (name: string) => void windows.push({ name }),
  /** On Android, no other window hears of it. */
  pressBack: () => windows.at(-1)?.requestClose?.(),
  reset: () => void (windows = []),
}

/** An iPhone asked to close a window closes those above it instead, if there are any. */
function close(window: SystemWindow): void {
  const closing = windows[windows.indexOf(window) + 1] ?? window
  setTimeout(() => {
    const at = windows.indexOf(closing)
    if (at !== -1) windows = windows.slice(0, at)
  }, CLOSING_MS)
}

type ModalProps = {
  visible?: boolean
  'aria-label'?: string
  onRequestClose?: () => void
  children?: ReactNode
}

/** Stands in for React Native's in tests that mock it. */
export function Modal({ visible = true, onRequestClose, children, ...props }: ModalProps) {
  const name = props['aria-label'] ?? ''
  const window = useRef<SystemWindow>({ name })
  useLayoutEffect(() => void (window.current.requestClose = onRequestClose))
  useLayoutEffect(() => {
    const opened = window.current
    if (!visible) return
    windows.push(opened)
    return () => close(opened)
  }, [visible])
  return visible && children
}
