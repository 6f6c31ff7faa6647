import { useCallback, useMemo } from 'react'
import type { ContractFault } from '@/lib/errors/contractFault'
import { useRead } from '@/lib/state/screenBindings'
import { studySummaryRead, type StudySummary } from './studySummary'

export type StudySummaryState = {
  data: StudySummary | null
  error: ContractFault | null
  pending: boolean
  retry(): Promise<void>
}

export function useStudySummary(spaceId: string | null, active = true): StudySummaryState {
  const read = useMemo(() => (spaceId ? studySummaryRead(spaceId) : null), [spaceId])
  const { data, error } = useRead(read, { active })
  const summary = data?.value ?? null
  const pending = read !== null && !summary && !error
  const retry = useCallback(async () => {
    await read?.refresh().catch(() => {}) // it comes back as `error`
  }, [read])
  return useMemo(() => ({ data: summary, error, pending, retry }), [summary, error, pending, retry])
}
