import { useLayoutEffect, useRef, type ComponentRef } from 'react'
import type { View } from 'react-native'
import { focus } from '@/platform/focus'

/**
 * For a view that takes the place of the button that was pressed: leads the keyboard on into it.
 * Does so again when `cause` changes, as after a press on one of its own buttons that then goes.
 */
export function useGoesOnHere(cause?: unknown) {
  const view = useRef<ComponentRef<typeof View>>(null)
  // In a layout effect: before the pager around it takes the focus to the whole page.
  useLayoutEffect(() => focus.goOnIn(view.current), [cause])
  return view
}
