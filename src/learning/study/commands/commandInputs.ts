import type { CommandOperation } from '@/lib/commands/commandOperation'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import type { SqlReader } from '@/lib/replica/rowBatches'
import { isTime } from '@/lib/valueChecks'

/** What a caller may do with a change that it has prepared. */
export type PreparedChange<Result> = Pick<
  CommandOperation<Result>,
  'id' | 'commit' | 'cloud' | 'snapshot' | 'subscribe'
>

export function preparedChange<Result>(
  operation: CommandOperation<Result>,
): PreparedChange<Result> {
  const { id, commit, cloud, snapshot, subscribe } = operation
  return Object.freeze({ id, commit, cloud, snapshot, subscribe })
}

/** Rows carry the time of the learner's action, not the time at which the command got its turn. */
export const recordedNow = () => ({ recordedAt: new Date().toISOString() })

export const decodeTime = (value: unknown): string | null =>
  isTime(value) ? new Date(value).toISOString() : null

export const decodeId = (prefix: string, value: unknown): string | null =>
  typeof value === 'string' ? decodePublicUuid(value, prefix) : null

/** The owner of a space. Until the space has arrived this fails, and the command is tried again. */
export async function loadSpaceOwner(
  store: SqlReader,
  spaceUuid: string,
  unavailable = 'Learning account data is unavailable.',
): Promise<string> {
  const space = await store.getOptional<{ user_id: string }>(
    'SELECT user_id FROM learning_spaces WHERE id = ?',
    [spaceUuid],
  )
  if (!space) throw new Error(unavailable)
  return space.user_id
}
