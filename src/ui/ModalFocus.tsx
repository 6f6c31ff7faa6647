import { useEffect, useRef, type ComponentRef } from 'react'
import { View, type ViewProps } from 'react-native'
import { focus } from '@/platform/focus'

export type ModalFocusProps = ViewProps & {
  /** False while the window is on its way out, and the learner already back on what lies below. */
  active?: boolean
  /** For a window whose host neither moves the focus nor listens for the Escape key. */
  onEscape?: () => void
  /** With `onEscape`: its first control gets the focus, and not the window as a whole. */
  focusFirst?: boolean
}

/** `onEscape` of a dialog in a window that closes it by itself: only the focus has to be moved. */
export const leaveToWindow = () => {}

/** Fills a window that lies over the others, and keeps keyboard and screen reader in it. */
export function ModalFocus({ active = true, onEscape, focusFirst, ...view }: ModalFocusProps) {
  const window = useRef<ComponentRef<typeof View>>(null)
  const escape = useRef(onEscape)
  const handlesKeys = onEscape !== undefined
  useEffect(() => void (escape.current = onEscape))
  // Not in a layout effect: the host must first note the focused element, which loses the focus here.
  useEffect(() => {
    if (!active) return
    const keys = handlesKeys ? { onEscape: () => escape.current?.(), focusFirst } : undefined
    return focus.enterWindow(window.current, keys)
  }, [active, handlesKeys, focusFirst])
  // A host may keep the focus in a window that fades out.
  useEffect(() => focus.noteOpening(), [])
  // Android makes no view for what has no looks, and TalkBack couldn't be led there.
  return <View ref={window} collapsable={false} accessibilityViewIsModal {...view} />
}
