import { Dialog } from 'heroui-native/dialog'
import { useSyncExternalStore } from 'react'
import { useTranslation } from '@/i18n/translator'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { FailureDialog } from './FailureDialog'
import { currentFailure, dismissFailure, subscribeFailure } from './failureDialog'

/** The one dialog for failures, above every screen. */
export function FailureDialogHost() {
  useTranslation()
  const request = useSyncExternalStore(subscribeFailure, currentFailure, currentFailure)
  return (
    <Dialog
      isOpen={request !== null}
      onOpenChange={(isOpen) => !isOpen && request && dismissFailure(request)}
    >
      <Dialog.Portal>
        <Dialog.Overlay className="bg-overlay-backdrop/45" />
        <SafeAreaView
          edges={['top', 'bottom']}
          className="max-h-full w-full items-center justify-center px-page"
          pointerEvents="box-none"
        >
          <Dialog.Content
            isSwipeable={false}
            background={null}
            className="max-h-full w-full max-w-notice-modal bg-transparent p-0 shadow-none"
            accessibilityViewIsModal
          >
            {request && <FailureDialog key={request.title} request={request} />}
          </Dialog.Content>
        </SafeAreaView>
      </Dialog.Portal>
    </Dialog>
  )
}
