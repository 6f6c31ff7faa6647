/*
 * Connects the storage page to the query that measures and the mutation that clears. A press on a
 * group opens the question, the answer starts the mutation, and a new measurement follows before
 * the next clear may begin. The `pending` ref carries the clear through these phases and locks out
 * a second one, while an abort signal ends the work's effects when the page goes away.
 */
import { useMutation, useQuery } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { t, useTranslation } from '@/i18n/translator'
import { errorText } from '@/lib/errors/errorText'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { debugFail } from '@/lib/telemetry/debugLog'
import { cacheStorage, storageQuery } from '@/media/storage/cacheStorage'
import { storageGroup, type StorageGroup } from '@/media/storage/StorageResourceManager'
import { CacheStorage } from './CacheStorage'

type Props = { onBack: () => void }
/**
 * The ids are fixed when the question is asked, so a measurement that arrives before the answer
 * doesn't change what is cleared.
 */
type Clear = { ids: readonly string[]; signal: AbortSignal }

export function CacheStorageController({ onBack }: Props) {
  const [owner] = useState(() => JSON.stringify(queryOwner()))
  return <CacheStorageSession key={owner} onBack={onBack} />
}

export function CacheStorageSession({ onBack }: Props) {
  useTranslation()
  const storage = useQuery(storageQuery())
  // Null until the effect has run; `confirm` refuses to start without it.
  const session = useRef<AbortSignal>(null)
  useEffect(() => {
    // Made inside the effect, because an aborted controller can't be used again if the effect runs
    // a second time.
    const controller = new AbortController()
    session.current = controller.signal
    return () => controller.abort()
  }, [])

  // Not state: a second press in the same frame must already see the first.
  const pending = useRef<Clear & { phase: 'confirm' | 'clean' }>(null)
  const [confirmation, setConfirmation] = useState<StorageGroup | null>(null)
  const clearing = useMutation({
    mutationKey: ['cache-storage-clear', ...queryOwner()],
    mutationFn: clear,
    // After the page has gone, a failure is expected and isn't logged.
    onError(error, { signal }) {
      if (!signal.aborted) debugFail('storage', 'clear_failed', { reason: errorText(error) })
    },
    // The clear counts as running until the figures are those of afterwards.
    async onSettled(_results, _error, { signal }) {
      // A refetch resolves even if measuring fails, unless told to throw, so the lock below is
      // released in that case too.
      if (!signal.aborted) await storage.refetch()
      pending.current = null
    },
  })

  // An empty group opens no question, and neither does a press while another clear is being asked
  // about or carried out.
  const confirm = (group: StorageGroup) => {
    const { ids } = storageGroup(storage.data?.resources ?? [], group)
    const signal = session.current
    if (pending.current || ids.length === 0 || !signal || signal.aborted) return
    pending.current = { ids, signal, phase: 'confirm' }
    setConfirmation(group)
  }
  // The phase is checked because a dialog may report its closing after the answer; that must not
  // release the lock of a running clear.
  const dismiss = () => {
    if (pending.current?.phase !== 'confirm') return
    pending.current = null
    setConfirmation(null)
  }
  const execute = () => {
    if (pending.current?.phase !== 'confirm' || pending.current.signal.aborted) return
    const { ids, signal } = pending.current
    // Set before the mutation starts: the first press turns 'confirm' into 'clean', so a second
    // press in the same frame returns at the check above.
    pending.current.phase = 'clean'
    setConfirmation(null)
    clearing.mutate({ ids, signal })
  }

  // A failed clear takes precedence over this in `error`.
  const measureError = storage.isError ? t('无法计算存储占用，请重试。') : null
  return (
    <CacheStorage
      snapshot={storage.data ?? null}
      loading={storage.isPending}
      refreshing={storage.isFetching}
      cleaning={clearing.isPending ? clearing.variables.ids : []}
      confirmation={confirmation}
      results={clearing.data ?? []}
      error={clearing.isError ? t('清理失败，请重试。') : measureError}
      onClear={confirm}
      onConfirm={execute}
      onCancel={dismiss}
      onRetry={() => void storage.refetch()}
      onBack={onBack}
    />
  )
}

/**
 * The guard runs again after the wait, as the session may have ended meanwhile. If it throws then,
 * the results don't reach the page.
 */
async function clear({ ids, signal }: Clear) {
  const guard = queryGuard(signal)
  guard()
  const results = await cacheStorage.clear(ids, signal)
  guard()
  return results
}
