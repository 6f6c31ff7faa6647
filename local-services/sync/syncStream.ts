import type { ServerResponse } from 'node:http'
import { once } from 'node:events'
import { isRecord, type JsonRecord } from '../http/call.ts'
import type { CheckpointRequests } from './checkpointRequests.ts'
import type { OperationLog } from './operationLog.ts'
import { accountBucket } from './replicaRows.ts'

const KEEP_ALIVE_MS = 20_000
const OPERATIONS_IN_ONE_LINE = 1000

export const clipBucket = (clipId: string) => `clip_versions["${clipId}"]`

type Bucket = { name: string; subscriptions: ({ default: number } | { sub: number })[] }

type Device = {
  accountId: string
  /** When the device's token ends, in seconds since the epoch. */
  tokenExpiresAt: number
  /** Turns false once the login behind the stream has ended. */
  isSignedIn(): boolean
}

/** Sends checkpoint after checkpoint to one device, until it leaves or its login ends. */
export async function streamCheckpoints(
  response: ServerResponse,
  request: JsonRecord,
  device: Device,
  { log, checkpoints }: { log: OperationLog; checkpoints: CheckpointRequests },
): Promise<void> {
  const clientId = typeof request.client_id === 'string' ? request.client_id : ''
  const { buckets, streams } = requestedBuckets(request, device.accountId)
  const positions = heldPositions(request)
  const wakeUp = createWakeUp()
  const leave = buckets.map(({ name }) => log.subscribe(name, wakeUp.ring))
  // Checkpoint requests are announced here, also to devices that hold nothing of the account.
  leave.push(log.subscribe(accountBucket(device.accountId), wakeUp.ring))
  // HTTP/2 responses have no `destroyed` to ask for.
  const left = new AbortController()
  response.once('close', () => {
    left.abort()
    wakeUp.ring()
  })

  const send = async (line: object) => {
    if (response.write(`${JSON.stringify(line)}\n`)) return
    await once(response, 'drain', { signal: left.signal }).catch(() => {}) // gone: the loops below see it too
  }
  const secondsLeft = () => Math.floor(device.tokenExpiresAt - Date.now() / 1000)

  response.writeHead(200, {
    'content-type': 'application/x-ndjson',
    'cache-control': 'no-store',
  })
  try {
    let sent = ''
    while (!left.signal.aborted && device.isSignedIn()) {
      await send({ token_expires_in: Math.max(0, secondsLeft()) })
      if (secondsLeft() <= 0) break

      const states = buckets.map((bucket) => ({ ...bucket, ...log.state(bucket.name) }))
      const lastOperation = Math.max(0, ...states.map((state) => state.lastOperation))
      const requested = checkpoints.latest(device.accountId, clientId)
      const checkpoint = {
        last_op_id: String(lastOperation),
        ...(requested > 0 ? { write_checkpoint: String(requested) } : {}),
        buckets: states.map(({ name, checksum, count, subscriptions }) => ({
          bucket: name,
          priority: 3,
          checksum,
          count,
          subscriptions,
        })),
        streams,
      }
      const line = JSON.stringify(checkpoint)
      if (line !== sent) {
        await send({ checkpoint })
        for (const { name, lastOperation: until } of states) {
          await sendOperations(name, until)
        }
        await send({ checkpoint_complete: { last_op_id: checkpoint.last_op_id } })
        sent = line
      }
      await wakeUp.wait(KEEP_ALIVE_MS)
    }
  } finally {
    for (const unsubscribe of leave) unsubscribe()
    response.end()
  }

  async function sendOperations(bucket: string, until: number): Promise<void> {
    let after = positions.get(bucket) ?? 0
    while (after < until && !left.signal.aborted) {
      const data = log.read(bucket, after, until, OPERATIONS_IN_ONE_LINE)
      const next = data.length < OPERATIONS_IN_ONE_LINE ? until : Number(data.at(-1)!.op_id)
      await send({
        data: {
          bucket,
          after: String(after),
          next_after: String(next),
          has_more: next < until,
          data,
        },
      })
      after = next
    }
    positions.set(bucket, after)
  }
}

/**
 * The account's own rows come by default. The versions of clips come for each clip that is asked
 * for, to a database of its own, which says so and gets nothing else.
 */
function requestedBuckets(request: JsonRecord, accountId: string) {
  const wanted = isRecord(request.streams) ? request.streams : {}
  const parameters = isRecord(request.parameters) ? request.parameters : {}
  const buckets: Bucket[] = []
  const streams: { name: string; is_default: boolean; errors: object[] }[] = []

  if (wanted.include_defaults !== false && parameters.content_versions !== 1) {
    streams.push({ name: 'account', is_default: true, errors: [] })
    buckets.push({ name: accountBucket(accountId), subscriptions: [{ default: 0 }] })
  }
  const subscriptions = Array.isArray(wanted.subscriptions)
    ? (wanted.subscriptions as unknown[])
    : []
  for (const [index, subscription] of subscriptions.entries()) {
    if (!isRecord(subscription) || typeof subscription.stream !== 'string') continue
    const clip = isRecord(subscription.parameters) ? subscription.parameters.clip_id : undefined
    const found = subscription.stream === 'clip_versions' && typeof clip === 'string'
    if (!streams.some(({ name }) => name === subscription.stream)) {
      const errors = found ? [] : [{ subscription: index, message: 'There is no such stream.' }]
      streams.push({ name: subscription.stream, is_default: false, errors })
    }
    if (found) buckets.push({ name: clipBucket(clip), subscriptions: [{ sub: index }] })
  }
  return { buckets, streams }
}

/** How much of each bucket the device has already. */
function heldPositions(request: JsonRecord): Map<string, number> {
  const buckets = Array.isArray(request.buckets) ? (request.buckets as unknown[]) : []
  return new Map(
    buckets.filter(isRecord).map((bucket) => [String(bucket.name), Number(bucket.after) || 0]),
  )
}

/** A wake-up signal that isn't lost when it comes before anyone waits for it. */
function createWakeUp() {
  let rung = false
  let wake: (() => void) | undefined
  return {
    ring: () => {
      rung = true
      wake?.()
    },
    wait: async (longestMs: number) => {
      if (!rung) {
        await new Promise<void>((resolve) => {
          const timer = setTimeout(resolve, longestMs)
          wake = () => {
            clearTimeout(timer)
            resolve()
          }
        })
      }
      wake = undefined
      rung = false
    },
  }
}
