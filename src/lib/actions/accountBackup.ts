import { t } from '@/i18n/translator'
import { accountOwner, accountStore } from '@/lib/commands/accountStore'
import type { ContractFault, FaultRecovery } from '@/lib/errors/contractFault'
import { runAccountOperation } from '@/lib/query/accountState'
import { replicaRead, type ReadContract } from '@/lib/query/reads'
import { decodeCommandFault } from '@/lib/sync/commandReceipts'
import { IS_NOT_REPLACED } from '@/lib/sync/replacedRefusals'
import { reportedRefusals } from './deferredAccountActions'

/** How long a change may wait for the server before the learner hears of it. */
export const BACKUP_NOTICE_DELAY_MS = 300_000

export type BackupNotice = 'sign-in' | 'failed' | 'pending'

export type AccountBackupState = {
  /** Changes that are on this device only. */
  pending: number
  notice: BackupNotice | null
  /** When the next change will have waited too long. */
  refreshAt: number
}

export type UnconfirmedCommand = { applied_at: string; replication_error: string | null }

/** What of the signed-in account is not in the cloud yet. There is one such read per owner. */
export function accountBackupRead(): ReadContract<AccountBackupState> {
  return replicaRead(['account-backup'], ['local_state_commands', 'ps_crud'], readBackupState, {
    refreshAt: ({ refreshAt }) => refreshAt,
    languageIndependent: true,
  })
}

export function backupNoticeText(notice: BackupNotice | null | undefined): string | null {
  switch (notice) {
    case 'pending':
      return t('数据已保存在本机，尚未同步到云端。请检查网络。')
    case 'sign-in':
      return t('数据尚未同步到云端，请在账号设置中重新登录。')
    case 'failed':
      return t('部分更改未能保存到云端，请在联网后检查进度。')
    default:
      return null
  }
}

/** The most urgent thing to say of all changes that have waited too long. */
export function backupState(
  commands: readonly UnconfirmedCommand[],
  now: number,
): AccountBackupState {
  let refreshAt = Infinity
  const notices = new Set<BackupNotice>()
  for (const command of commands) {
    const due = Date.parse(command.applied_at) + BACKUP_NOTICE_DELAY_MS
    if (due > now) refreshAt = Math.min(refreshAt, due)
    else notices.add(noticeOf(recoveryOf(command)))
  }
  const urgency = ['sign-in', 'failed', 'pending'] as const
  return {
    pending: commands.length,
    notice: urgency.find((notice) => notices.has(notice)) ?? null,
    refreshAt,
  }
}

const recoveryOf = ({ replication_error: error }: UnconfirmedCommand): FaultRecovery =>
  error === null ? 'retry' : decodeCommandFault(error).recovery

function noticeOf(recovery: FaultRecovery): BackupNotice {
  if (recovery === 'reauthenticate') return 'sign-in'
  return recovery === 'retry' || recovery === 'wait' ? 'pending' : 'failed'
}

const readBackupState = (signal: AbortSignal): Promise<AccountBackupState> =>
  runAccountOperation(async (lease) => {
    const store = await accountStore(lease)
    const commands = await store.getAll<UnconfirmedCommand>(UNCONFIRMED_COMMANDS, [
      accountOwner(lease),
    ])
    lease.assertCurrent()
    const refused = (await reportedRefusals(accountOwner(lease))).map(({ queuedAt }) => ({
      applied_at: new Date(queuedAt).toISOString(),
      replication_error: REFUSED,
    }))
    lease.assertCurrent()
    return backupState([...commands, ...refused], Date.now())
  }, signal)

const REFUSED = JSON.stringify({
  code: 'deferred-action-refused',
  category: 'validation',
  recovery: 'none',
  message: 'The server has refused this action.',
} satisfies ContractFault)

// Rows of an older version don't say whether they carry changes. Their queued uploads do: a command
// that changed nothing has queued its marker only.
const UNCONFIRMED_COMMANDS = `
  SELECT applied_at, replication_error
  FROM local_state_commands AS command
  WHERE owner = ? AND applied_at IS NOT NULL AND rejected_at IS NULL AND confirmed_at IS NULL
    AND ${IS_NOT_REPLACED}
    AND (
      upload_has_changes = 1
      OR upload_has_changes IS NULL AND EXISTS (
        SELECT 1
        FROM json_each(command.upload_ids) AS upload
        JOIN ps_crud ON ps_crud.id = upload.value
        WHERE json_extract(ps_crud.data, '$.type') <> 'state_operation_markers'
      )
    )`
