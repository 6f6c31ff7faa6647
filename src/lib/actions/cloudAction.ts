import type { Mutation, QueryClient } from '@tanstack/react-query'
import { contractError, ContractError, stateFault } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { requireNetwork } from '@/lib/errors/requestErrors'
import {
  accountOwner,
  getSessionQueryClient,
  queryGuard,
  queryOwner,
  accountState,
} from '@/lib/query/accountSession'
import { AccountStateUnavailableError, queryScope } from '@/lib/query/accountState'
import type {
  OperationExecution,
  OperationObservation,
  OperationSnapshot,
} from '@/lib/state/operationObservation'
import { validateWait, waitForOperation, type WaitOptions } from '@/lib/state/operationWait'
import { cloudOperationPolicy, scopedContract } from '@/lib/state/scopedContract'
import { isStateKey, isSubject } from '@/lib/state/stateNames'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { Stop } from '@/lib/state/stateScope'
import { debugFail } from '@/lib/telemetry/debugLog'
import { utf8Length } from '@/lib/utf8Length'
import { crypto } from '@/platform/crypto'
import { CloudFailure, cloudFailure } from './cloudFailure'

export type CloudActionDefinition<Intent, Result> = {
  key: string
  /** The API operation and the form of its confirmation, copied into every receipt. */
  endpointContract: string
  /** Must also accept the parsed JSON of what it returned. */
  decode(input: unknown): Intent
  /** What the action changes. There is one unresolved operation for each. */
  subject(intent: Intent): string
  request(intent: Intent, lease: StateLease, operationId: string): Promise<unknown>
  /** Throws when the answer doesn't confirm the intent. */
  result(answer: unknown, intent: Intent): Result
  /** Whether a request that may have arrived can be sent again without harm. */
  replaySafe?: boolean
}

export type CloudActionReceipt<Result = unknown> = Readonly<{
  operationId: string
  result: Result
  confirmedAt: string
  evidence: Readonly<{ kind: 'validated-response'; endpointContract: string }>
}>

/** One write on the server. A wait only bounds the caller: the request goes on. */
export type CloudOperation<Result = unknown> = Readonly<
  OperationObservation<Result> & {
    id: string
    confirm(wait?: WaitOptions): Promise<CloudActionReceipt<Result>>
  }
>

export type CloudAction<Intent, Result> = Readonly<{
  /** Sends nothing yet. */
  prepare(input: Intent): CloudOperation<Result>
}>

const MAX_PAYLOAD_BYTES = 65_536
const RESULT_KEPT_MS = 86_400_000

const registeredKeys = new Set<string>()

/**
 * An account write that takes effect on the server alone: nothing is stored here, and it is done
 * when the server's answer has been checked.
 */
export function accountCloudAction<Intent, Result>(
  definition: CloudActionDefinition<Intent, Result>,
): CloudAction<Intent, Result> {
  const { key, endpointContract } = definition
  if (!isStateKey(key) || !endpointContract) {
    throw new Error('A cloud action needs a registered endpoint contract.')
  }
  if (registeredKeys.has(key)) throw new Error(`Duplicate cloud action registration: ${key}`)
  registeredKeys.add(key)
  return Object.freeze({ prepare: (input: Intent) => prepare(definition, input) })
}

type Variables = { id: string; input: unknown; payload: string; subject: string }
type CloudMutation = Mutation<CloudActionReceipt, Error, Variables>

const operations = new WeakMap<CloudMutation, CloudOperation>()

function prepare<Intent, Result>(
  definition: CloudActionDefinition<Intent, Result>,
  input: Intent,
): CloudOperation<Result> {
  const payload = encode(definition, input)
  if (!accountOwner()) throw new AccountStateUnavailableError()
  const lease = accountState.capture()
  const client = getSessionQueryClient()
  const subject = definition.subject(definition.decode(JSON.parse(payload)))
  if (!isSubject(subject)) {
    throw new ContractError({
      code: 'invalid-cloud-subject',
      category: 'validation',
      recovery: 'change-input',
      message: 'A cloud action requires a subject.',
    })
  }
  const earlier = findUnresolved(client, definition.key, subject)
  if (!earlier) return createOperation(definition, { client, lease, payload, subject })
  const same = earlier.state.variables?.payload === payload && operations.get(earlier)
  if (same) return same as CloudOperation<Result>
  throw unresolvedSubject('Resolve the previous operation for this subject before replacing it.')
}

function encode<Intent>(
  { decode }: Pick<CloudActionDefinition<Intent, unknown>, 'decode'>,
  input: Intent,
): string {
  try {
    const payload = JSON.stringify(decode(input)) as string | undefined
    if (payload === undefined || utf8Length(payload) > MAX_PAYLOAD_BYTES) {
      throw new Error('Cloud action input must be serializable within the operation size limit.')
    }
    decode(JSON.parse(payload))
    return payload
  } catch (error) {
    throw contractError(error, {
      code: 'invalid-cloud-input',
      category: 'validation',
      recovery: 'change-input',
    })
  }
}

/** What was sent about a subject and is neither done nor refused. */
function findUnresolved(
  client: QueryClient,
  key: string,
  subject: string,
): CloudMutation | undefined {
  const sent = client.getMutationCache().getAll() as unknown[] as CloudMutation[]
  return sent.find(({ meta, state }) => {
    const isRejected = state.error instanceof CloudFailure && state.error.phase === 'rejected'
    return (
      meta?.stateCloudAction === key &&
      state.variables?.subject === subject &&
      state.status !== 'success' &&
      !isRejected
    )
  })
}

function unresolvedSubject(message: string): ContractError {
  return new ContractError({
    code: 'cloud-subject-unresolved',
    category: 'dependency',
    recovery: 'reconcile',
    message,
  })
}

type Prepared = { client: QueryClient; lease: StateLease; payload: string; subject: string }

function createOperation<Intent, Result>(
  definition: CloudActionDefinition<Intent, Result>,
  { client, lease, payload, subject }: Prepared,
): CloudOperation<Result> {
  const { key, replaySafe } = definition
  const id = crypto.randomUuid()
  const session = queryOwner()
  const owner = Object.freeze({ kind: 'account', identity: session[0]! } as const)
  const cache = client.getMutationCache()
  const checkQuery = queryGuard()
  const guard = () => {
    lease.assertCurrent()
    checkQuery()
  }
  const readIntent = () => definition.decode(JSON.parse(payload))

  let mutation: CloudMutation | undefined
  let sending: Promise<CloudActionReceipt> | undefined

  const request = async (): Promise<CloudActionReceipt> => {
    try {
      guard()
      requireNetwork()
      const answer = await accountState.run(lease, () =>
        definition.request(readIntent(), lease, id),
      )
      guard()
      return receiptOf(definition, id, confirmedResult(definition, answer, readIntent()))
    } catch (error) {
      throw cloudFailure(error)
    }
  }

  const mayRepeat = (error: Error): boolean => {
    const { phase } = cloudFailure(error)
    return phase === 'retryable' || phase === 'waiting' || (phase === 'uncertain' && !!replaySafe)
  }

  const send = (): Promise<CloudActionReceipt> => {
    if (sending) return sending
    const failure = mutation?.state.error
    if (failure && !mayRepeat(failure)) return Promise.reject(failure)
    if (!mutation) {
      mutation = cache.build<CloudActionReceipt, Error, Variables, unknown>(client, {
        mutationKey: ['state-cloud', ...session, key, id],
        meta: { stateCloudAction: key },
        retry: false,
        networkMode: 'always',
        gcTime: Infinity,
        mutationFn: request,
      })
      operations.set(mutation, operation)
    }
    sending = mutation.execute({ id, input: readIntent(), payload, subject })
    sending.catch(() => (sending = undefined)) // whether it may be sent again is asked next time
    return sending
  }

  let seen: CloudMutation['state'] | undefined
  let last: OperationSnapshot<Result> | undefined
  const snapshot = (): OperationSnapshot<Result> => {
    const state = mutation?.state
    if (last && state === seen) return last
    seen = state
    last = Object.freeze({
      id,
      owner,
      availability: 'active',
      completionBoundary: 'cloud',
      localAcceptance: 'none',
      execution: Object.freeze(executionOf<Result>(state)),
      replication: notReplicated,
    })
    return last
  }

  const subscribe = (listener: () => void): Stop =>
    cache.subscribe(({ mutation: changed }) => {
      if (!changed || changed !== (mutation as unknown)) return
      try {
        listener()
      } catch (error) {
        debugFail('state', 'cloud observer failed', { reason: errorText(error) })
      }
    })

  const confirm = async (wait: WaitOptions = {}) => {
    validateWait(wait)
    guard()
    if (!mutation && findUnresolved(client, key, subject)) {
      throw unresolvedSubject(
        'Resolve the previous operation for this subject before submitting this intent.',
      )
    }
    return waitForOperation(send() as Promise<CloudActionReceipt<Result>>, wait)
  }

  const operation: CloudOperation<Result> = scopedContract(
    queryScope(client, guard),
    { id, snapshot, subscribe, confirm },
    cloudOperationPolicy,
  )
  return operation
}

const notReplicated = Object.freeze({ status: 'not-applicable' } as const)

function confirmedResult<Intent, Result>(
  { result }: Pick<CloudActionDefinition<Intent, Result>, 'result'>,
  answer: unknown,
  intent: Intent,
): Result {
  try {
    return result(answer, intent)
  } catch (error) {
    const fault = stateFault(error, {
      code: 'invalid-confirmation',
      category: 'validation',
      recovery: 'reconcile',
    })
    throw new CloudFailure('uncertain', { ...fault, recovery: 'reconcile' }, error)
  }
}

function receiptOf<Result>(
  { endpointContract }: Pick<CloudActionDefinition<never, Result>, 'endpointContract'>,
  operationId: string,
  result: Result,
): CloudActionReceipt<Result> {
  return Object.freeze({
    operationId,
    result,
    confirmedAt: new Date().toISOString(),
    evidence: Object.freeze({ kind: 'validated-response', endpointContract }),
  })
}

function executionOf<Result>(
  state: CloudMutation['state'] | undefined,
): OperationExecution<Result> {
  if (state?.status === 'pending') return { phase: 'running' }
  if (state?.status === 'error') {
    const { phase, fault } = cloudFailure(state.error)
    return { phase, error: fault }
  }
  if (!state?.data) return { phase: 'prepared' }
  const { result, confirmedAt } = state.data as CloudActionReceipt<Result>
  return {
    phase: 'completed',
    result,
    completedAt: confirmedAt,
    resultExpiresAt: new Date(Date.parse(confirmedAt) + RESULT_KEPT_MS).toISOString(),
  }
}
