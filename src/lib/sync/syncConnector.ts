import type { CrudTransaction, PowerSyncBackendConnector } from '@powersync/common'
import { errorText } from '@/lib/errors/errorText'
import { accessTokenOwner, getAccessToken } from '@/lib/http/accessTokens'
import { accountState } from '@/lib/query/accountSession'
import { runAccountOperation } from '@/lib/query/accountState'
import type { StateLease } from '@/lib/state/stateRuntime'
import { debugFail } from '@/lib/telemetry/debugLog'
import type { SqlDatabase } from '@/platform/sql/contract'
import { recordCommandUploadFailure } from './commandUploadRecords'
import { StateOutbox } from './stateOutbox'
import { fetchSyncCredentials, type SyncCredentials } from './syncCredentials'
import { timeLeft } from './transactionRequests'
import {
  flushPrepared,
  isFinalFailure,
  type PreparedTransaction,
  releaseRefused,
  sendTransaction,
  type UploadContext,
} from './transactionUploads'
import { inspectQueueHead, nextBatch } from './uploadBatches'
import { uploadFailure, UploadTransactionFailure } from './uploadErrors'

export type UploadSummary = {
  transactions: number
  changesByTable: Readonly<Record<string, number>>
}

export type AfterUpload = (
  lease: StateLease,
  database: SqlDatabase,
  summary: UploadSummary,
) => Promise<void>

const PASS_BUDGET_MS = 30_000
const BATCHES_OF_A_PASS = 32

type Batch = { transactions: readonly CrudTransaction[]; head: 'send' | 'reconcile' }

/**
 * What the sync engine asks while it keeps a replica in step: where to connect, and how to upload.
 * Uploads don't go to the sync service but to the app API, and nothing leaves the queue before its
 * outcome is recorded here.
 */
export class AppPowerSyncConnector implements PowerSyncBackendConnector {
  readonly #outbox = new StateOutbox(accountState)
  readonly #afterUpload: AfterUpload | undefined
  #uploadAbort = new AbortController()
  #credentials: { owner: string; answer: Promise<SyncCredentials | null> } | undefined

  constructor(afterUpload?: AfterUpload) {
    this.#afterUpload = afterUpload
  }

  /** Ends what is under way. Later uploads run as always. */
  cancelUploads(): void {
    const cancelled = this.#uploadAbort
    this.#uploadAbort = new AbortController()
    this.#credentials = undefined
    cancelled.abort()
  }

  /** The engine and a refresh ask at the same moment, and share the answer. */
  fetchCredentials = (): Promise<SyncCredentials | null> => {
    const owner = accessTokenOwner()
    if (this.#credentials?.owner === owner) return this.#credentials.answer
    const answer = fetchSyncCredentials(this.#uploadAbort.signal).finally(() => {
      if (this.#credentials?.answer === answer) this.#credentials = undefined
    })
    this.#credentials = { owner, answer }
    return answer
  }

  /**
   * One upload pass. Given a deadline it fails there, and given a boundary it sends nothing that was
   * queued later. The engine gives neither: then it stops quietly after a while and is asked again.
   */
  uploadData = async (
    database: SqlDatabase,
    deadline?: number,
    boundary?: number,
  ): Promise<void> => {
    if (boundary !== undefined && (!Number.isSafeInteger(boundary) || boundary < 1)) {
      throw new Error('A finite SDK upload boundary is required.')
    }
    await runAccountOperation(async (lease) => {
      const pass = new UploadPass(lease, database, { deadline, boundary })
      await this.#outbox.flush(lease, pass, {
        maxBatches: BATCHES_OF_A_PASS,
        deadline: deadline ?? Date.now() + PASS_BUDGET_MS,
        yieldOnDeadline: deadline === undefined,
      })
      lease.assertCurrent()
      await this.#afterUpload?.(lease, database, pass.summary)
      lease.assertCurrent()
    }, this.#uploadAbort.signal)
  }
}

/** Forms the batches of one pass and sends them. */
class UploadPass {
  readonly summary = { transactions: 0, changesByTable: {} as Record<string, number> }
  readonly #lease: StateLease
  readonly #database: SqlDatabase
  readonly #limits: { deadline: number | undefined; boundary: number | undefined }
  #clientId: string | undefined
  #accessToken: string | undefined

  constructor(
    lease: StateLease,
    database: SqlDatabase,
    limits: { deadline: number | undefined; boundary: number | undefined },
  ) {
    this.#lease = lease
    this.#database = database
    this.#limits = limits
  }

  async next(): Promise<Batch | null> {
    const transactions = await nextBatch(this.#database, this.#limits.boundary)
    const [first] = transactions
    if (!first) return null
    // A deadline means that a caller waits for its command: send it, even if the last attempt
    // failed.
    if (this.#limits.deadline !== undefined) return { transactions, head: 'send' }
    const clientId = await this.#getClientId()
    const head = await inspectQueueHead(this.#lease, this.#database, clientId, first)
    return { transactions, head }
  }

  async send(_: StateLease, { transactions, head }: Batch): Promise<void> {
    const lease = this.#lease
    const deadline = this.#limits.deadline ?? Date.now() + PASS_BUDGET_MS
    try {
      const context: UploadContext = {
        lease,
        database: this.#database,
        signal: lease.signal,
        deadline,
        accessToken: await this.#getAccessToken(deadline),
        clientId: await this.#getClientId(),
      }
      await sendBatch(context, transactions, head)
    } catch (error) {
      lease.assertCurrent()
      const failure = uploadFailure(error)
      const positions =
        failure instanceof UploadTransactionFailure
          ? failure.positions
          : transactions.flatMap(({ crud }) => crud.map((entry) => entry.clientId))
      try {
        const clientId = await this.#getClientId()
        await recordCommandUploadFailure(lease, this.#database, clientId, positions, failure)
      } catch (reason) {
        debugFail('state', 'upload failure receipt deferred', { reason: errorText(reason) })
      }
      throw failure
    }
  }

  async acknowledge(_: StateLease, { transactions }: Batch): Promise<void> {
    await transactions.at(-1)?.complete()
    this.summary.transactions += transactions.length
    const { changesByTable } = this.summary
    for (const { table } of transactions.flatMap(({ crud }) => crud)) {
      changesByTable[table] = (changesByTable[table] ?? 0) + 1
    }
  }

  async #getAccessToken(deadline: number): Promise<string> {
    if (this.#accessToken === undefined) {
      const { signal } = this.#lease
      const token = await getAccessToken({ signal, timeoutMs: timeLeft(deadline) })
      this.#lease.assertCurrent()
      if (!token) throw new Error('PowerSync upload requires a signed-in session.')
      this.#accessToken = token
    }
    return this.#accessToken
  }

  async #getClientId(): Promise<string> {
    this.#clientId ??= await this.#database.getClientId()
    this.#lease.assertCurrent()
    return this.#clientId
  }
}

async function sendBatch(
  context: UploadContext,
  transactions: readonly CrudTransaction[],
  head: Batch['head'],
): Promise<void> {
  const prepared: PreparedTransaction[] | undefined = transactions.length > 1 ? [] : undefined
  for (const [index, transaction] of transactions.entries()) {
    const reconcile = index === 0 && head === 'reconcile'
    try {
      await sendTransaction(context, transaction, { prepared, reconcile })
    } catch (error) {
      if (!isFinalFailure(error)) throw error
      context.lease.assertCurrent()
      await flushPrepared(context, prepared)
      await releaseRefused(context, transaction, error)
    }
  }
  await flushPrepared(context, prepared)
}
