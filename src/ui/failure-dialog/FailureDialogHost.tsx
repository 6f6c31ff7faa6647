import { Dialog } from 'heroui-native/dialog'
import { useSyncExternalStore } from 'react'
import { useWindowDimensions } from 'react-native'
import { FadeIn, FadeOut } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '@/i18n/translator'
import { FailureDialog } from './FailureDialog'
import { currentFailure, dismissFailure, subscribeFailure } from './failureDialog'

// Ready-made animations: after one of its own making, the kit puts the dialog into a browser's corner.
const FADE = { entering: FadeIn.duration(200), exiting: FadeOut.duration(150) }

/** The one dialog for failures, above every screen. */
export function FailureDialogHost() {
  useTranslation()
  const request = useSyncExternalStore(subscribeFailure, currentFailure, currentFailure)
  const { top, bottom } = useSafeAreaInsets()
  const { height } = useWindowDimensions()
  return (
    <Dialog
      isOpen={request !== null}
      onOpenChange={(isOpen) => !isOpen && request && dismissFailure(request)}
    >
      <Dialog.Portal
        className="items-center p-0 px-page"
        style={{ paddingTop: top, paddingBottom: bottom }}
      >
        <Dialog.Overlay className="bg-overlay-backdrop/45" />
        <Dialog.Content
          isSwipeable={false}
          animation={FADE}
          background={null}
          className="w-full max-w-notice-modal bg-transparent p-0 shadow-none"
          style={{ maxHeight: height - top - bottom }}
          aria-modal
          accessibilityViewIsModal
        >
          {request && <FailureDialog key={request.title} request={request} />}
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog>
  )
}
