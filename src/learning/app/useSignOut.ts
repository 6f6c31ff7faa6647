/*
 * Runs the sign-out behind a lock and gives the screen a flag to show meanwhile. `onSignedOut`
 * runs after `signOut` has resolved; an error from either is logged and shown.
 */
import { useCallback, useRef, useState } from 'react'
import { useAuth } from '@/account/AuthProvider'
import { t } from '@/i18n/translator'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { showFailure } from '@/ui/failure-dialog/failureDialog'

/** Signs out once at a time, and tells the learner when it didn't work. */
export function useSignOut(onSignedOut: () => void) {
  const { signOut } = useAuth()
  const [signOutBusy, setBusy] = useState(false)
  // A ref changes at once, but the state only with the next render, too late to stop a quick
  // second call.
  const isRunning = useRef(false)
  const handleSignOut = useCallback(async () => {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await signOut()
      onSignedOut()
    } catch (error) {
      debugFail('auth', 'sign_out_failed', { message: errorText(error) })
      showFailure({ title: t('退出登录失败') })
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }, [signOut, onSignedOut])
  return { signOutBusy, handleSignOut }
}
