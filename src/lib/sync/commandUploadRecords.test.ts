/*
 * Runs the upload records against a real replica: a command that writes three rows is committed,
 * and its queue positions are then confirmed or failed in different portions. What counts is the
 * answer of `readCommandUpload` after each step, since it is derived from the stored receipts and
 * the stored error together.
 */
import { beforeEach, expect, it } from 'vitest'
import { accountCommand } from '@/lib/commands/accountCommand'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { replica } from '@/lib/replica/openReplica'
import { initializeUserData } from '@/lib/replica/userData'
import { accountState } from '@/lib/query/accountSession'
import {
  readCommandUpload,
  recordCommandUpload,
  recordCommandUploadFailure,
} from './commandUploadRecords'
import { SyncHttpError } from './uploadErrors'
import { stateUploadIdentity } from './uploadIdentity'

const saveWords = accountCommand({
  key: 'test.words',
  version: 1,
  decode: (raw) => raw as string[],
  async apply({ store }, words) {
    for (const word of words) {
      await store.execute('INSERT INTO vocabulary_saves (id, identity_id) VALUES (?, ?)', [
        word,
        word,
      ])
    }
  },
})

let accounts = 0
let command: string
let positions: number[]

beforeEach(async () => {
  // A new user id for each test, so a command belongs to an owner that no earlier test has used.
  bindAccessTokenProvider(() => null, `user_${(accounts += 1)}`, 'sess_1', null)
  await initializeUserData()
  const operation = saveWords.prepare(['neko', 'inu', 'tori'])
  await operation.commit()
  command = operation.id
  const row = await replica.database!.get<{ upload_ids: string }>(
    'SELECT upload_ids FROM local_state_commands',
  )
  positions = JSON.parse(row.upload_ids) as number[]
})

const read = () => readCommandUpload(accountState.capture(), replica.database!, command)
/**
 * The identity comes from the first and last position of the part, so the same part names the same
 * transaction again, and another digest then makes a contradictory answer.
 */
const confirm = async (part: number[], requestDigest = 'a'.repeat(64)) => {
  const client = await replica.database!.getClientId()
  const identity = stateUploadIdentity(client, `${part[0]}-${part.at(-1)}`)
  const receipt = { ...identity, requestDigest }
  await recordCommandUpload(accountState.capture(), replica.database!, client, part, receipt)
}
const fail = async (error: Error, terminal?: { refused: true }) => {
  const client = await replica.database!.getClientId()
  const lease = accountState.capture()
  await recordCommandUploadFailure(lease, replica.database!, client, positions, error, terminal)
}

it('is confirmed once the server has all parts, in whatever transactions they left', async () => {
  const [first, second, third] = positions as [number, number, number]
  await confirm([first, second])
  await confirm([first, second])
  // Repeating the same receipt changed nothing, and the third position is still open, so the
  // upload has to go on through it.
  expect(await read()).toEqual({ status: 'unconfirmed', through: third })
  // One transaction, answered in two ways: neither answer proves anything.
  await expect(confirm([first, second], 'b'.repeat(64))).rejects.toThrow('has not confirmed')
  await confirm([third])
  expect(await read()).toMatchObject({ status: 'confirmed' })
})

it('remembers a refusal until the server confirms the command after all', async () => {
  const through = positions.at(-1)
  await fail(new SyncHttpError(503))
  expect(await read()).toEqual({ status: 'unconfirmed', through })
  await fail(new SyncHttpError(422), { refused: true })
  // The passing 503 finds a final refusal on the row and leaves it there, so the read below still
  // throws the 422.
  await fail(new SyncHttpError(503))
  await expect(read()).rejects.toMatchObject({ fault: { code: 'sync-http-422', recovery: 'none' } })
  // A refused row still has no `confirmed_at`, so it can take receipts, and taking them clears the
  // stored refusal.
  await confirm(positions)
  expect(await read()).toMatchObject({ status: 'confirmed' })
})
