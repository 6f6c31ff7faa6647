import { useRef, useState } from 'react'
import { ContractError } from '@/lib/errors/contractFault'
import { useOperation, useRead, useResource } from '@/lib/state/screenBindings'
import type { AccountSetting } from './accountSettings'
import { resourceEdits } from './resourceEdits'
import type { SettingWriteOperation } from './settingWrite'

type Edit<T> = {
  value: T
  operation: Pick<SettingWriteOperation, 'snapshot' | 'subscribe' | 'commit'>
}
type LocalEdit<T> = Edit<T> & { setting: AccountSetting<T> }

/**
 * A setting of the account, with the learner's latest edit in place of the stored value until that
 * edit has been written and read back. An edit that failed stays, with its error.
 */
export function useResourceEdit<T>(setting: AccountSetting<T> | null, defaultValue: T) {
  const [local, setLocal] = useState<LocalEdit<T>>()
  // Two edits in one event: the second must build on the first.
  const latest = useRef(local)
  // A write completes before its commit reads it back, and an older read may arrive in between.
  const [commits, setCommits] = useState(0)
  const snapshot = useResource(setting)
  const edits = setting ? resourceEdits<unknown, Edit<T>>(setting) : undefined
  const journal = useRead(edits?.source)
  useOperation(local?.operation)
  const edit = effectiveEdit(setting, local, journal.data?.value)
  const execution = useOperation(edit?.operation)?.execution

  const isReadBack =
    commits === 0 &&
    execution?.phase === 'completed' &&
    snapshot.freshness === 'current' &&
    snapshot.activity === 'idle'
  const editError = execution && 'error' in execution ? execution.error : null

  const prepare = (value: T, write: (to: AccountSetting<T>) => SettingWriteOperation) => {
    if (!setting) throw new ContractError(ACCOUNT_REQUIRED)
    const operation = write(setting)
    latest.current = { setting, value, operation }
    setLocal(latest.current)
    const commit: typeof operation.commit = (wait) => {
      setCommits((count) => count + 1)
      return operation.commit(wait).finally(() => setCommits((count) => count - 1))
    }
    return { ...operation, commit }
  }

  return {
    ...snapshot,
    value: edit && !isReadBack ? edit.value : (snapshot.data?.value ?? defaultValue),
    ready: snapshot.data !== null,
    pending: execution !== undefined && UNDER_WAY.has(execution.phase),
    error: editError ?? snapshot.error ?? journal.error,
    /** What the next edit builds on. */
    current(): T {
      const now = setting?.snapshot()
      const last = effectiveEdit(setting, latest.current, edits?.source.snapshot().data?.value)
      const isStored = commits === 0 && now?.freshness === 'current'
      return last && !(isStored && phaseOf(last) === 'completed')
        ? last.value
        : (now?.data?.value ?? defaultValue)
    },
    /** Prepares the write. The caller commits it, and hears of a failure through `error`. */
    set: (value: T) => prepare(value, (to) => to.set(value)),
    reset: () => prepare(defaultValue, (to) => to.reset()),
    async retry() {
      if (!edit) return void (await setting?.refresh())
      const committed = await edit.operation.commit()
      await setting?.refresh().catch(() => {})
      return committed
    },
  }
}

/** Once an edit is committed the journal knows best: it also holds the edits of other screens. */
function effectiveEdit<T>(
  setting: AccountSetting<T> | null,
  local: LocalEdit<T> | undefined,
  journal: readonly unknown[] | undefined,
): Edit<T> | undefined {
  if (setting?.snapshot().availability !== 'active') return undefined
  const own = local?.setting === setting ? local : undefined
  if (!journal || (own && phaseOf(own) === 'prepared')) return own
  return resourceEdits<unknown, Edit<T>>(setting)?.select(journal)
}

const phaseOf = ({ operation }: Edit<unknown>) => operation.snapshot().execution.phase

const UNDER_WAY = new Set(['prepared', 'running', 'waiting'])
const ACCOUNT_REQUIRED = {
  code: 'account-required',
  category: 'authorization',
  recovery: 'reauthenticate',
  message: 'An active account is required to persist this resource.',
} as const
