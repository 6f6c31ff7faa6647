import { Portal } from 'heroui-native/portal'
import { useId } from 'react'
import type { ReactNode } from 'react'
import { useOverlayPresence } from '@/ui/useOverlayPresence'
import { ActionSheetSurface } from './ActionSheetSurface'

export type BottomSheetProps = {
  /** What a screen reader calls it. */
  label: string
  testID: string
  isOpen: boolean
  /** The share of the window that it may take. Higher content scrolls. */
  maxHeightRatio?: number
  draggable?: boolean
  /** The learner wants it gone. It stays until the caller closes it. */
  onRequestClose: () => void
  /** For a sheet in which the back key does something else than close it. */
  onBack?: () => void
  /** It has left the screen, and its content is about to be removed. */
  onClosed?: () => void
  /** Stays in place under the content. */
  footer?: ReactNode
  children?: ReactNode
}

/** Slides up over a dimmed screen, as high as its content, and can be dragged away. */
export function BottomSheet({ onClosed, ...surface }: BottomSheetProps) {
  const name = useId()
  const presence = useOverlayPresence(surface.isOpen)
  if (!presence.mounted) return null
  return (
    <Portal name={`bottom-sheet-${name}`}>
      <ActionSheetSurface
        {...surface}
        onClosed={() => {
          presence.onClosed()
          onClosed?.()
        }}
      />
    </Portal>
  )
}
