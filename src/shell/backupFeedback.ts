import { backupNoticeText, type AccountBackupState } from '@/lib/actions/accountBackup'
import { appState } from '@/platform/app-state'
import type { PresentNotice } from '@/ui/toasts/statusNotice'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

export type BackupSituation = {
  signedIn: boolean
  /** Undefined while it is still being read. */
  backup: AccountBackupState | undefined
  foreground: boolean
  present: PresentNotice
}

/** Says once that changes wait for the cloud, and nothing more until all of them have arrived. */
export function createBackupFeedback() {
  let wasShown = false
  let release: (() => void) | undefined
  const hide = () => {
    release?.()
    release = undefined
  }

  function update({ signedIn, backup, foreground, present }: BackupSituation): void {
    if (!signedIn || backup?.pending === 0) wasShown = false
    const label = backupNoticeText(backup?.notice)
    if (label === null || !foreground || !signedIn) return hide()
    if (wasShown || appState.current() !== 'active') return
    wasShown = true
    const { durationMs } = nativeVisualTokens.backupNotice
    release = present({ label, duration: durationMs, kind: 'pending' })
  }
  return { update, hide }
}
