import { useState } from 'react'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { reloadApp } from '@/platform/app-reload'
import { copyNativeUpdateUrl, openNativeUpdateUrl } from './openUpdateLink'
import { updatesByReload } from './updatesByReload'

/** "failed": the page didn't open, so the learner may copy its address. "copied": they have. */
export type UpdateLinkStatus = 'untried' | 'failed' | 'copied'

/** The way to the new version. */
export function useUpdateLink() {
  const [status, setStatus] = useState<UpdateLinkStatus>('untried')
  return {
    status,
    reset: () => setStatus('untried'),
    async open(url: string): Promise<void> {
      if (updatesByReload) return reloadApp()
      if (!(await openNativeUpdateUrl(url))) setStatus('failed')
    },
    async copy(url: string): Promise<void> {
      if (!url) return
      try {
        await copyNativeUpdateUrl(url)
        setStatus('copied')
      } catch (error) {
        debugFail('startup', 'native_update_copy_url_failed', { reason: errorText(error) })
      }
    },
  }
}
