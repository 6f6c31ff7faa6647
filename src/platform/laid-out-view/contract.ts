import type { View } from 'react-native'
import type { ComponentRef } from 'react'

/**
 * Calls `measure` once the sizes of a view can be read: at once, unless the view stands on a page that
 * isn't displayed. Returns how to give up waiting.
 */
export type WhenLaidOut = (
  view: ComponentRef<typeof View> | null,
  measure: () => void,
) => () => void
