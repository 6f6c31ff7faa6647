import { Dialog } from 'heroui-native/dialog'
import type { ReactNode } from 'react'
import { useWindowDimensions } from 'react-native'
import { FadeIn, FadeOut } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { PortalWindow } from './PortalWindow'
import { cn } from './classNames'
import { useBackKey } from './useBackKey'

type DialogWindowProps = {
  isOpen: boolean
  /** What a screen reader calls it. */
  label: string
  /** The learner closed it by a press beside it, or by the system's way back. */
  onClose: () => void
  /** How wide the card is. */
  className: string
  children?: ReactNode
}

// Ready-made animations: after one of its own making, heroui-native 1.1.2 puts the dialog into a browser's
// corner. They can go when a dialog without them stays in the middle there.
const FADE = { entering: FadeIn.duration(200), exiting: FadeOut.duration(150) }

// An iPhone shows dialogs above all sheets, also above one that opens later.
const ON_TOP = process.env.EXPO_OS === 'ios' && { 'aria-hidden': false }

/** Holds a card in the middle of the screen, above everything, and never lets it grow beyond. */
export function DialogWindow(props: DialogWindowProps) {
  const { isOpen, label, onClose, className, children } = props
  const { top, bottom } = useSafeAreaInsets()
  const { height } = useWindowDimensions()
  useBackKey(isOpen, onClose)
  return (
    <Dialog isOpen={isOpen} onOpenChange={(opens) => !opens && onClose()}>
      <Dialog.Portal className="p-0" unstable_accessibilityContainerViewIsModal>
        <PortalWindow
          label={label}
          className="items-center justify-center px-page"
          style={{ paddingTop: top, paddingBottom: bottom }}
          onEscape={onClose}
          {...ON_TOP}
        >
          <Dialog.Overlay className="bg-overlay-backdrop/45" tabIndex={-1} aria-hidden />
          <Dialog.Content
            isSwipeable={false}
            animation={FADE}
            background={null}
            className={cn('self-center bg-transparent p-0 shadow-none', className)}
            style={{ maxHeight: height - top - bottom }}
            // The window around it is the dialog: this one can't take the focus while it fades in.
            role={undefined}
            aria-modal={undefined}
            aria-labelledby={undefined}
            aria-describedby={undefined}
          >
            {children}
          </Dialog.Content>
        </PortalWindow>
      </Dialog.Portal>
    </Dialog>
  )
}
