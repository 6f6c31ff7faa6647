import type { Tokens } from '../tokens.ts'
import { type Call, header, readRecord } from '../http/call.ts'
import { invalid, unauthenticated } from '../http/errors.ts'
import { route } from '../http/router.ts'
import type { Sessions } from '../auth/sessions.ts'
import type { CheckpointRequests } from './checkpointRequests.ts'
import type { OperationLog } from './operationLog.ts'
import type { ReplicaRows } from './replicaRows.ts'
import type { StateTransactions } from './stateTransactions.ts'
import { streamCheckpoints } from './syncStream.ts'
import { STATE_CONTRACT } from './tables.ts'

const SYNC_TOKEN_SECONDS = 3600

type Services = {
  tokens: Tokens
  sessions: Sessions
  rows: ReplicaRows
  log: OperationLog
  checkpoints: CheckpointRequests
  transactions: StateTransactions
  origin: () => string
}

/** The way up (state transactions) and the way down (the sync stream). */
export function syncRoutes(services: Services) {
  const { tokens, sessions, rows, log, checkpoints, transactions, origin } = services

  /** The device behind a sync token. */
  const device = (call: Call) => {
    const [scheme, token = ''] = (header(call, 'authorization') ?? '').split(' ')
    const claims = /^(token|bearer)$/i.test(scheme!) ? tokens.verify('sync', token) : undefined
    const sessionId = claims?.sid
    if (!claims || !sessionId || call.credentialsExpired || !sessions.isInApp(sessionId)) {
      throw unauthenticated('This sync token is not valid.')
    }
    return { accountId: claims.sub, sessionId, tokenExpiresAt: claims.exp }
  }

  return [
    route('GET', '/v1/sync/token', (call) => {
      const { accountId, sessionId } = sessions.signedIn(call)
      // The devices wait for this row: it says that the login may hold the account's data.
      const login = rows.get(accountId, 'sync_login_sessions', sessionId)
      if (login?.state_contract !== STATE_CONTRACT) {
        rows.put(accountId, 'sync_login_sessions', {
          id: sessionId,
          session_id: sessionId,
          state_contract: STATE_CONTRACT,
        })
      }
      const token = tokens.issue('sync', SYNC_TOKEN_SECONDS, { sub: accountId, sid: sessionId })
      return { json: { token, powersyncUrl: origin(), stateContract: STATE_CONTRACT } }
    }),

    route('POST', '/v1/state/transactions', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const request = await readRecord(call)
      return { json: transactions.commit(accountId, header(call, 'idempotency-key'), request) }
    }),
    route('POST', '/v1/state/transactions/batch', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const request = await readRecord(call)
      return { json: { results: transactions.commitAll(accountId, request.transactions) } }
    }),
    route('POST', '/v1/state/transactions/receipt', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const request = await readRecord(call)
      return { json: transactions.receipt(accountId, header(call, 'idempotency-key'), request) }
    }),

    route('POST', '/sync/stream', async (call) => {
      const { sessionId, ...holder } = device(call)
      const request = await readRecord(call)
      const isSignedIn = () => sessions.isInApp(sessionId)
      await streamCheckpoints(
        call.response,
        request,
        { ...holder, isSignedIn },
        { log, checkpoints },
      )
      return 'answered' as const
    }),
    route('POST', '/sync/checkpoint-request', async (call) => {
      const { accountId } = device(call)
      const { client_id: clientId, checkpoint_request_id: requested } = await readRecord(call)
      const id = Number(requested)
      if (typeof clientId !== 'string' || !Number.isSafeInteger(id) || id < 0) {
        throw invalid('A checkpoint request needs a client and a number.')
      }
      const latest = checkpoints.record(accountId, clientId, id)
      return { json: { data: { checkpoint_request_id: String(latest) } } }
    }),
    // Engines on phones still ask in this older way, and let the server count.
    route('GET', '/write-checkpoint2.json', (call) => {
      const { accountId } = device(call)
      const clientId = call.url.searchParams.get('client_id')
      if (!clientId) throw invalid('A write checkpoint needs a client.')
      const next = checkpoints.latest(accountId, clientId) + 1
      checkpoints.record(accountId, clientId, next)
      return { json: { data: { write_checkpoint: String(next) } } }
    }),
  ]
}
