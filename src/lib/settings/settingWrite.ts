import type { ReplicatedCloudOperation } from '@/lib/commands/cloudOperations'
import type { CommandOperation } from '@/lib/commands/commandOperation'
import type { CommandCommit } from '@/lib/commands/stateCommand'
import { errorText } from '@/lib/errors/errorText'
import type { OperationObservation } from '@/lib/state/operationObservation'
import { validateWait, type WaitOptions } from '@/lib/state/operationWait'
import {
  cloudOperationPolicy,
  replicatedOperationPolicy,
  scopedContract,
  scopeOf,
} from '@/lib/state/scopedContract'
import { debugFail } from '@/lib/telemetry/debugLog'

export type SettingWriteOperation = Readonly<
  OperationObservation<undefined> & {
    id: string
    /** Resolves once the value is in the replica. */
    commit(wait?: WaitOptions): Promise<CommandCommit<undefined>>
    /** The same write, complete only when the server has confirmed it. */
    cloud: ReplicatedCloudOperation<undefined>
  }
>

type Reads = { check(): void; cancelReads(): Promise<void>; refresh(): Promise<void> }

/** The command behind a write, which also renews what readers of the setting see. */
export function settingWrite(
  command: CommandOperation<undefined>,
  { check, cancelReads, refresh }: Reads,
): SettingWriteOperation {
  const { id, snapshot, subscribe } = command
  const scope = scopeOf(command)
  const commit = async (wait: WaitOptions = {}) => {
    validateWait(wait)
    check()
    // Not awaited: a write that is made right after this one would be journalled before it.
    void cancelReads()
    const committed = await command.commit(wait)
    await refresh()
    return committed
  }
  const cloud: ReplicatedCloudOperation<undefined> = scopedContract(
    scope,
    {
      id,
      snapshot: command.cloud.snapshot,
      subscribe: command.cloud.subscribe,
      async confirm(wait: WaitOptions = {}) {
        validateWait(wait)
        check()
        commit().catch((error: unknown) => {
          const reason = errorText(error)
          debugFail('state', 'resource cloud local boundary unresolved', { reason })
        })
        return command.cloud.confirm(wait)
      },
    },
    cloudOperationPolicy,
  )
  return scopedContract(
    scope,
    { id, snapshot, subscribe, commit, cloud },
    replicatedOperationPolicy,
  )
}
