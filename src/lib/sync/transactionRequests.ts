import { appEnvironment } from '@/config/appEnvironment'
import { ContractError } from '@/lib/errors/contractFault'
import { AppApiError, type ApiProblem } from '@/lib/errors/requestErrors'
import { httpFetch, REQUEST_TIMEOUT_MS } from '@/lib/http/httpFetch'
import { debugFail } from '@/lib/telemetry/debugLog'
import { reportSyncRefusal } from './reportSyncRefusal'
import { isFromGateway, SyncHttpError } from './uploadErrors'
import type { DurableUploadIdentity } from './uploadIdentity'
import {
  requireStateUploadReceipt,
  requireUploadAcceptance,
  type StateUploadOperation,
  type StateUploadReceipt,
} from './uploadReceipts'

/** What every upload request of one batch shares. */
export type UploadRequestContext = {
  accessToken: string
  /** In milliseconds since the epoch. */
  deadline: number
  signal: AbortSignal
}

export type StateTransactionRequest = {
  protocolVersion: 1
  batch: readonly StateUploadOperation[]
}

export type TransactionAnswer = Record<string, unknown> & { requestId?: string }

/** Sends one state transaction. Its answer may still be a refusal. */
export async function sendOperations(
  context: UploadRequestContext,
  operations: readonly StateUploadOperation[],
  identity: DurableUploadIdentity,
): Promise<TransactionAnswer> {
  assertTimeLeft(context)
  const response = await post(context, '/v1/state/transactions', {
    identity,
    body: transactionRequest(identity, operations),
  })
  const requestId = requestIdOf(response)
  if (!response.ok) {
    const { status } = response
    debugFail('sync', 'uploadData failed', { status, requestId })
    reportSyncRefusal({
      code: 'upload_data_failed',
      request: 'transaction upload',
      status,
      requestId,
    })
    throw await refusal(response)
  }
  const answer = (await response.json()) as Record<string, unknown> | null
  return {
    ...answer,
    ...(answer?.ok === true && { receipt: requireStateUploadReceipt(answer, identity) }),
    requestId,
  }
}

/** Sends many transactions at once, each under its own key. Answers come in the same order. */
export async function sendTransactionBatch(
  context: UploadRequestContext,
  transactions: readonly {
    identity: DurableUploadIdentity
    operations: readonly StateUploadOperation[]
  }[],
): Promise<{ results: readonly unknown[]; requestId: string | undefined }> {
  const response = await post(context, '/v1/state/transactions/batch', {
    body: {
      transactions: transactions.map(({ identity, operations }) => ({
        key: identity.key,
        request: transactionRequest(identity, operations),
      })),
    },
  })
  if (!response.ok) throw await refusal(response)
  const { results } = ((await response.json()) ?? {}) as { results?: unknown }
  if (!Array.isArray(results) || results.length === 0 || results.length > transactions.length) {
    throw new Error('Invalid batch receipt.')
  }
  return { results, requestId: requestIdOf(response) }
}

/** The receipt of an earlier attempt, if the server has seen this very transaction. */
export async function findTransactionReceipt(
  context: UploadRequestContext,
  operations: readonly StateUploadOperation[],
  identity: DurableUploadIdentity,
): Promise<StateUploadReceipt | null> {
  assertTimeLeft(context)
  const response = await post(context, '/v1/state/transactions/receipt', {
    identity,
    body: transactionRequest(identity, operations),
  })
  if (!response.ok) throw await refusal(response)
  const answer = (await response.json()) as { status?: unknown } | null
  switch (answer?.status) {
    case 'found':
      return requireUploadAcceptance(answer, identity)
    case 'absent':
    case 'different-request':
      return null
    default:
      throw new ContractError({
        code: 'invalid-upload-reconciliation',
        category: 'conflict',
        recovery: 'reconcile',
        message: 'The original transaction receipt could not be verified.',
      })
  }
}

/** What a wait may still take: never longer than one request, never beyond the deadline. */
export function timeLeft(deadline: number): number {
  return Math.max(1, Math.min(REQUEST_TIMEOUT_MS.default, deadline - Date.now()))
}

function assertTimeLeft({ signal, deadline }: UploadRequestContext): void {
  if (signal.aborted) throw new Error('Backup cancelled; local changes are retained.')
  if (Date.now() >= deadline) {
    throw new Error('Backup timed out; remaining changes are retained.')
  }
}

function transactionRequest(
  { protocolVersion }: DurableUploadIdentity,
  batch: readonly StateUploadOperation[],
): StateTransactionRequest {
  return { protocolVersion, batch }
}

async function post(
  { accessToken, deadline, signal }: UploadRequestContext,
  path: string,
  { identity, body }: { identity?: DurableUploadIdentity; body: unknown },
): Promise<Response> {
  try {
    return await httpFetch(appEnvironment.apiBaseUrl + path, {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${accessToken}`,
        'Content-Type': 'application/json',
        ...(identity && { 'Idempotency-Key': identity.key }),
      },
      body: JSON.stringify(body),
      timeout: timeLeft(deadline),
      signal,
    })
  } catch (error) {
    // An error status whose body broke off. As with a whole one, the caller decides what it means.
    if (error instanceof AppApiError) throw syncError(error)
    throw error
  }
}

async function refusal(response: Response): Promise<SyncHttpError> {
  const problem = (await response.json().catch(() => null)) as ApiProblem | null
  return syncError(new AppApiError(response, problem ?? undefined))
}

const syncError = (refused: AppApiError): SyncHttpError =>
  new SyncHttpError(isFromGateway(refused) ? 503 : refused.status, 'upload', refused)

function requestIdOf(response: Response): string | undefined {
  return response.headers.get('x-request-id') ?? undefined
}
