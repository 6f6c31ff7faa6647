import { Dialog } from 'heroui-native/dialog'
import type { ReactNode } from 'react'
import { useWindowDimensions } from 'react-native'
import { FadeIn, FadeOut } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { cn } from './Text'

type DialogWindowProps = {
  isOpen: boolean
  /** The learner closed it by a press beside it, or by the system's way back. */
  onClose: () => void
  /** How wide the card is. */
  className: string
  children?: ReactNode
}

// Ready-made animations: after one of its own making, the kit puts the dialog into a browser's corner.
const FADE = { entering: FadeIn.duration(200), exiting: FadeOut.duration(150) }

/** Holds a card in the middle of the screen, above everything, and never lets it grow beyond. */
export function DialogWindow({ isOpen, onClose, className, children }: DialogWindowProps) {
  const { top, bottom } = useSafeAreaInsets()
  const { height } = useWindowDimensions()
  return (
    <Dialog isOpen={isOpen} onOpenChange={(opens) => !opens && onClose()}>
      <Dialog.Portal
        className="items-center p-0 px-page"
        style={{ paddingTop: top, paddingBottom: bottom }}
      >
        <Dialog.Overlay className="bg-overlay-backdrop/45" />
        <Dialog.Content
          isSwipeable={false}
          animation={FADE}
          background={null}
          className={cn('self-center bg-transparent p-0 shadow-none', className)}
          style={{ maxHeight: height - top - bottom }}
          aria-modal
          accessibilityViewIsModal
        >
          {children}
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog>
  )
}
