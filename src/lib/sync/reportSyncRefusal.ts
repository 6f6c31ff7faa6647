import { captureFault } from '@/lib/telemetry/monitoring'

type SyncRefusal = {
  code: string
  /** What was asked, as the report's message names it. */
  request: string
  status: number
  requestId: string | undefined
}

/** Reports an error status to monitoring, grouped by that status. An expired sign-in is no fault. */
export function reportSyncRefusal({ code, request, status, requestId }: SyncRefusal): void {
  if (status === 401) return
  captureFault({
    domain: 'sync',
    code,
    message: `PowerSync ${request} failed with HTTP ${status}`,
    fingerprint: ['sync', code, String(status)],
    tags: { status },
    extra: { requestId },
  })
}
