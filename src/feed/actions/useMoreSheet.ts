import { useEffect, useEffectEvent, useRef, useState } from 'react'

type MoreSheet = {
  moreRequest: number
  menuActive: boolean
  onOverlayVisibilityChange?: (visible: boolean) => void
}

/** When the sheet is open. The screen hears that it is gone only once it has left. */
export function useMoreSheet({ moreRequest, menuActive, onOverlayVisibilityChange }: MoreSheet) {
  const [open, setOpen] = useState(false)
  const [seenRequest, setSeenRequest] = useState(moreRequest)
  const [refusedRequest, setRefusedRequest] = useState<number>()
  if (moreRequest !== seenRequest) {
    setSeenRequest(moreRequest)
    setOpen(menuActive)
    if (!menuActive) setRefusedRequest(moreRequest)
  }
  const isOpen = open && menuActive
  const afterClose = useRef<(() => void) | null>(null)

  const report = useEffectEvent((visible: boolean) => onOverlayVisibilityChange?.(visible))
  useEffect(() => {
    if (isOpen) report(true)
  }, [isOpen])
  useEffect(() => {
    // The clip was paused for a sheet that doesn't come.
    if (refusedRequest !== undefined) report(false)
  }, [refusedRequest])
  useEffect(() => () => report(false), [])
  useEffect(() => {
    if (isOpen || !menuActive) afterClose.current = null
  }, [isOpen, menuActive])

  return {
    isOpen,
    open(): void {
      if (!menuActive) return
      setOpen(true)
      onOverlayVisibilityChange?.(true)
    },
    close: () => setOpen(false),
    /** For what needs the screen that the sheet covers. */
    closeThen(action: () => void): void {
      afterClose.current ??= action
      setOpen(false)
    },
    onClosed(): void {
      setOpen(false)
      const action = afterClose.current
      afterClose.current = null
      if (menuActive) action?.()
      onOverlayVisibilityChange?.(false)
    },
  }
}
