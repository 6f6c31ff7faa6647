import { useEffect, useState } from 'react'
import { errorText } from '@/lib/errors/errorText'
import { markStartup } from '@/lib/startup/startupMilestones'
import { debugFail } from '@/lib/telemetry/debugLog'
import { captureFault } from '@/lib/telemetry/monitoring'
import { files } from '@/platform/files'
import { useAppFonts } from '@/ui/fonts'
import { initializeAppearance } from '@/ui/theme/appearance'
import { reconcileInstallation } from './reconcileInstallation'

/** Whether everything that the first screen needs is there. Once true, it stays true. */
export function useAppPreparation(): boolean {
  const fontsReady = useAppFonts()
  const [prepared, setPrepared] = useState(false)

  useEffect(() => {
    if (fontsReady) markStartup('fonts_ready')
  }, [fontsReady])

  useEffect(() => {
    let mounted = true
    const preparations = [
      initializeAppearance(),
      files.ready(),
      reconcileInstallation().catch(reportReconciliation),
    ]
    void Promise.all(preparations).then(() => mounted && setPrepared(true))
    return () => {
      mounted = false
    }
  }, [])

  return fontsReady && prepared
}

/** A learner can go on without it: at worst they sign in once more. */
function reportReconciliation(error: unknown): void {
  const code = 'installation_reconcile_failed'
  debugFail('auth', code, { reason: errorText(error), error })
  captureFault({
    domain: 'auth',
    code,
    error,
    fingerprint: ['auth', code, error instanceof Error ? error.name : typeof error],
  })
}
