import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { useAuth } from '@/account/AuthProvider'
import { accountBackupRead } from '@/lib/commands/accountBackup'
import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { useRead } from '@/lib/state/screenBindings'
import { usePresentNotice } from '@/ui/toasts/statusToasts'
import { createBackupFeedback } from './backupFeedback'

const isForeground = () => deviceEnvironment().foreground

/** Tells a learner whose changes have stayed on this device for too long. Draws nothing itself. */
export function BackupFeedbackController() {
  const sessionId = useAuth().session?.id
  const read = useMemo(() => (sessionId ? accountBackupRead() : null), [sessionId])
  const backup = useRead(read).data?.value
  const foreground = useSyncExternalStore(subscribeDeviceEnvironment, isForeground, isForeground)
  const present = usePresentNotice()
  const [feedback] = useState(createBackupFeedback)
  useEffect(
    () => feedback.update({ signedIn: sessionId !== undefined, backup, foreground, present }),
    [feedback, sessionId, backup, foreground, present],
  )
  useEffect(() => feedback.hide, [feedback])
  return null
}
