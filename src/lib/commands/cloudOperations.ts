import { hashKey, notifyManager, type QueryClient, QueryObserver } from '@tanstack/react-query'
import { contractError, ContractError, type ContractFault } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { queryOwner, accountState } from '@/lib/query/accountSession'
import { queryScope } from '@/lib/query/accountState'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { pushAccountOperation } from '@/lib/replica/pushAccountOperation'
import type {
  OperationExecution,
  OperationObservation,
  OperationSnapshot,
} from '@/lib/state/operationObservation'
import { validateWait, waitForOperation, type WaitOptions } from '@/lib/state/operationWait'
import { cloudOperationPolicy, scopedContract } from '@/lib/state/scopedContract'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { Stop } from '@/lib/state/stateScope'
import { readCommandUpload } from '@/lib/sync/commandUploadRecords'
import { debugFail } from '@/lib/telemetry/debugLog'
import { accountStore } from './accountStore'
import type { CommandCommit } from './stateCommand'

/** Proof that the server holds everything a command changed. */
export type ReplicatedOperationReceipt<Result = unknown> = {
  readonly operationId: string
  readonly result: Result
  readonly confirmedAt: string
  readonly evidence: { readonly kind: 'operation-receipt'; readonly receipt: string }
}

export type ReplicatedCloudOperation<Result = unknown> = Readonly<
  OperationObservation<Result> & {
    id: string
    confirm(wait?: WaitOptions): Promise<ReplicatedOperationReceipt<Result>>
  }
>

type Description<Result> = {
  id: string
  client: QueryClient
  context: StateLease
  /** Throws once the session that made the command is over. */
  guard: () => void
  local: OperationObservation<Result>
  commit: () => Promise<CommandCommit<Result>>
}

const PUSH_BUDGET_MS = 30_000

/** The view of a command that is complete only when the server has confirmed it. */
export function replicatedCloudOperation<Result>({
  id,
  client,
  context,
  guard,
  local,
  commit,
}: Description<Result>): ReplicatedCloudOperation<Result> {
  const check = () => {
    context.assertCurrent()
    guard()
  }
  const confirmation = {
    queryKey: ['state-command-confirmation', ...queryOwner(), id],
    queryFn: () => accountState.run(context, () => confirmUpload(id, context, check, commit)),
    retry: false,
    networkMode: 'always',
    staleTime: Infinity,
    gcTime: cachePolicy.query.unusedMs,
    meta: { languageIndependent: true },
  } as const
  const cache = client.getQueryCache()
  const queryHash = hashKey(confirmation.queryKey)

  let last: OperationSnapshot<Result> | undefined
  let seen: readonly [unknown, unknown] | undefined

  const snapshot = (): OperationSnapshot<Result> => {
    const known = local.snapshot()
    const state = cache.get(queryHash)?.state
    if (last && seen?.[0] === known && seen[1] === state) return last
    seen = [known, state]
    last = Object.freeze({
      ...known,
      completionBoundary: 'cloud',
      execution: cloudExecution(known, state?.error),
    })
    return last
  }

  const subscribe = (listener: () => void): Stop => {
    let stopped = false
    const notify = () => {
      if (stopped) return
      try {
        listener()
      } catch (error) {
        debugFail('state', 'cloud operation observer failed', { reason: errorText(error) })
      }
    }
    // Never fetches: it only keeps the confirmation from being dropped while somebody looks at it.
    const observer = new QueryObserver(client, { ...confirmation, enabled: false })
    const stops = [
      local.subscribe(notify),
      observer.subscribe(() => {}),
      cache.subscribe(({ query }) => {
        if (query.queryHash === queryHash) notifyManager.schedule(notify)
      }),
    ]
    return () => {
      stopped = true
      stops.splice(0).forEach((stop) => stop())
    }
  }

  const confirm = async (wait: WaitOptions = {}) => {
    const confirmed = async () => {
      try {
        const receipt = await client.fetchQuery(confirmation)
        check()
        return receipt
      } catch (error) {
        check()
        throw unresolvedConfirmation(error)
      }
    }
    validateWait(wait)
    check()
    return waitForOperation(confirmed(), wait)
  }

  return scopedContract(
    queryScope(client, check),
    { id, snapshot, subscribe, confirm },
    cloudOperationPolicy,
  )
}

/** Uploads what the command still has in the queue, and returns what proves that the server took it. */
async function confirmUpload<Result>(
  id: string,
  context: StateLease,
  check: () => void,
  commit: () => Promise<CommandCommit<Result>>,
): Promise<ReplicatedOperationReceipt<Result>> {
  const readUpload = async () => {
    check()
    const upload = await readCommandUpload(context, await accountStore(context), id)
    check()
    return upload
  }
  try {
    check()
    const { result } = await commit()
    let upload = await readUpload()
    if (upload.status === 'unconfirmed') {
      if (upload.through === null) throw uploadProofUnavailable()
      await pushAccountOperation(upload.through, Date.now() + PUSH_BUDGET_MS)
      upload = await readUpload()
    }
    if (upload.status === 'unconfirmed') throw uploadUnconfirmed()
    return Object.freeze({
      operationId: id,
      result,
      confirmedAt: upload.confirmedAt,
      evidence: Object.freeze({ kind: 'operation-receipt', receipt: upload.receipt }),
    })
  } catch (error) {
    throw unresolvedConfirmation(error)
  }
}

function cloudExecution<Result>(
  { availability, execution, replication }: OperationSnapshot<Result>,
  error: unknown,
): OperationExecution<Result> {
  if (availability === 'closed' || execution.phase !== 'completed') return execution
  if (replication.status === 'confirmed') {
    return Object.freeze({ ...execution, completedAt: replication.confirmedAt })
  }
  const blocking = replication.status === 'blocked' ? replication.error : undefined
  const fault = error ? unresolvedConfirmation(error).fault : blocking
  return Object.freeze(fault ? { phase: phaseOf(fault), error: fault } : { phase: 'running' })
}

function phaseOf({ code, recovery }: ContractFault) {
  if (code === 'cloud-confirmation-unresolved' || code === 'state-upload-unconfirmed') {
    return 'uncertain'
  }
  switch (recovery) {
    case 'reconcile':
      return 'uncertain'
    case 'wait':
      return 'waiting'
    case 'retry':
    case 'reauthenticate':
      return 'retryable'
    default:
      return 'rejected'
  }
}

function unresolvedConfirmation(error: unknown): ContractError {
  return contractError(error, {
    code: 'cloud-confirmation-unresolved',
    category: 'unknown',
    recovery: 'retry',
  })
}

function uploadProofUnavailable(): ContractError {
  return new ContractError({
    code: 'operation-upload-proof-unavailable',
    category: 'dependency',
    recovery: 'reconcile',
    message: 'This operation has no transport receipt that can prove server confirmation.',
  })
}

function uploadUnconfirmed(): ContractError {
  return new ContractError({
    code: 'operation-upload-unconfirmed',
    category: 'dependency',
    recovery: 'wait',
    message: 'The server has not confirmed every upload item belonging to this operation.',
  })
}
