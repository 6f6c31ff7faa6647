import { useRef, useState } from 'react'
import { t } from '@/i18n/translator'
import { currentFailure, dismissFailure, type FailureDialogRequest } from './failureDialog'
import { FailureDialogBody, type FailureDialogBodyProps } from './FailureDialogBody'

/** One shown failure: what its buttons say and do. */
export function FailureDialog({ request }: { request: FailureDialogRequest }) {
  return <FailureDialogBody {...useFailureDialog(request)} />
}

function useFailureDialog(request: FailureDialogRequest): FailureDialogBodyProps {
  const [busy, setBusy] = useState(false)
  const isRetrying = useRef(false) // a second press can come before the button is drawn disabled
  const { title, description, retryLabel, onRetry } = request
  const close = () => dismissFailure(request)
  if (!onRetry) {
    return { title, description, primaryLabel: t('知道了'), onPrimary: close, onClose: close }
  }

  const retry = async () => {
    if (isRetrying.current || currentFailure() !== request) return
    isRetrying.current = true
    setBusy(true)
    try {
      await onRetry()
      close()
    } catch {
      // The dialog stays and says what it said before.
    } finally {
      isRetrying.current = false
      setBusy(false)
    }
  }
  return {
    title,
    description,
    busy,
    primaryLabel: busy ? t('正在重试…') : (retryLabel ?? t('重试')),
    onPrimary: () => void retry(),
    secondaryLabel: t('稍后再试'),
    onClose: close,
  }
}
