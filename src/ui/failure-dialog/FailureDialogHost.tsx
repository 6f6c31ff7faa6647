import { useSyncExternalStore } from 'react'
import { useTranslation } from '@/i18n/translator'
import { DialogWindow } from '@/ui/DialogWindow'
import { FailureDialog } from './FailureDialog'
import { currentFailure, dismissFailure, subscribeFailure } from './failureDialog'

/** The one dialog for failures, above every screen. */
export function FailureDialogHost() {
  useTranslation()
  const request = useSyncExternalStore(subscribeFailure, currentFailure, currentFailure)
  return (
    <DialogWindow
      isOpen={request !== null}
      label={request?.title ?? ''}
      onClose={() => request && dismissFailure(request)}
      className="w-full max-w-notice-modal"
    >
      {request && <FailureDialog key={request.title} request={request} />}
    </DialogWindow>
  )
}
