import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { useAuth } from '@/account/AuthProvider'
import { accountBackupRead } from '@/lib/actions/accountBackup'
import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { useRead } from '@/lib/state/screenBindings'
import { isStartupReleased, subscribeStartup } from '@/ui/startup/startup'
import { usePresentNotice } from '@/ui/toasts/statusToasts'
import { createBackupFeedback } from './backupFeedback'

const isForeground = () => deviceEnvironment().foreground

// Not the component's own: it is mounted afresh with the language, and the notice comes only once.
const feedback = createBackupFeedback()

/** Tells a learner whose changes have stayed on this device for too long. Draws nothing itself. */
export function BackupFeedbackController() {
  const sessionId = useAuth().session?.id
  const read = useMemo(() => (sessionId ? accountBackupRead() : null), [sessionId])
  const backup = useRead(read).data?.value
  const foreground = useSyncExternalStore(subscribeDeviceEnvironment, isForeground, isForeground)
  const isVisible = useSyncExternalStore(subscribeStartup, isStartupReleased, isStartupReleased)
  const present = usePresentNotice()
  useEffect(() => {
    // Under the start-up picture its seconds would run out unseen.
    if (!isVisible) return
    feedback.update({ signedIn: sessionId !== undefined, backup, foreground, present })
  }, [isVisible, sessionId, backup, foreground, present])
  useEffect(() => feedback.hide, [])
  return null
}
