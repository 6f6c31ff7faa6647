import { describe, expect, it } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { accountBackupRead, backupState } from './accountBackup'

const NOW = Date.parse('2024-05-01T12:00:00.000Z')
const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString()
const waiting = (minutes: number, recovery?: string) => ({
  applied_at: minutesAgo(minutes),
  replication_error: recovery
    ? JSON.stringify({ code: 'x', category: 'unknown', recovery, message: 'x' })
    : null,
})

describe('what to say of changes that are not in the cloud', () => {
  it.each([
    { commands: [], notice: null, why: 'there are none' },
    { commands: [waiting(4)], notice: null, why: 'they are fresh' },
    { commands: [waiting(5)], notice: 'pending', why: 'they have waited for five minutes' },
    { commands: [waiting(9, 'wait')], notice: 'pending', why: 'the server is at it' },
    {
      commands: [waiting(9, 'none'), waiting(9, 'reauthenticate')],
      notice: 'sign-in',
      why: 'signing in helps, whatever else went wrong',
    },
    {
      commands: [waiting(9, 'change-input'), waiting(9, 'wait')],
      notice: 'failed',
      why: 'one of them never arrives',
    },
    {
      commands: [{ applied_at: 'yesterday', replication_error: null }],
      notice: 'pending',
      why: 'a time that makes no sense is no excuse',
    },
  ])('is $notice when $why', ({ commands, notice }) => {
    expect(backupState(commands, NOW)).toMatchObject({ pending: commands.length, notice })
  })

  it('is asked again when the next of them turns five minutes old', () => {
    const { refreshAt } = backupState([waiting(9), waiting(1), waiting(4)], NOW)
    expect(refreshAt).toBe(NOW + 60_000)
  })
})

it('counts the commands of this account that carry changes', async () => {
  bindAccessTokenProvider(() => null, 'me', 'sess_1', null)
  await initializeUserData()
  const [marker, change] = [901, 902]
  await queue(marker, 'state_operation_markers')
  await queue(change, 'vocabulary_saves')
  const rows = [
    { why: 'a change', upload_has_changes: 1 },
    { why: 'a marker alone', upload_has_changes: 0, upload_ids: `[${change}]` },
    { why: 'an older row that still waits', upload_ids: `[${marker},${change}]` },
    { why: 'an older row with its marker alone', upload_ids: `[${marker}]` },
    { why: 'confirmed', upload_has_changes: 1, confirmed_at: minutesAgo(1) },
    { why: 'refused', upload_has_changes: 1, rejected_at: minutesAgo(1) },
    { why: "somebody else's", upload_has_changes: 1, owner: 'other' },
    { why: 'not applied yet', upload_has_changes: 1, applied_at: null },
  ]
  for (const { why, ...row } of rows) {
    const columns = { id: why, owner: 'me', applied_at: minutesAgo(9), ...row }
    await powerSyncDatabase.execute(
      `INSERT INTO local_state_commands (${Object.keys(columns).join()})
       VALUES (${Object.keys(columns)
         .map(() => '?')
         .join()})`,
      Object.values(columns),
    )
  }
  expect(await accountBackupRead().get()).toMatchObject({ pending: 2, notice: 'pending' })
})

const queue = (id: number, type: string) =>
  powerSyncDatabase.execute('INSERT INTO ps_crud (id, data) VALUES (?, ?)', [
    id,
    JSON.stringify({ type }),
  ])
