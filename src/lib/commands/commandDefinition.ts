import type { StateLease } from '@/lib/state/stateRuntime'
import type { CommandApplyContext } from './commandStore'

/** What a feature says of one kind of write. All the rest happens here. */
export type AccountCommandDefinition<Input, Result = unknown> = {
  /** Dotted by domain, for example "clip.favorite". */
  key: string
  /** The version of payload and result. A stored command is only ever read by its own version. */
  version: number
  /** Must also accept the parsed JSON of what it returned: that is how the journal reads it back. */
  decode(raw: unknown): Input
  /**
   * Changes the replica, through the context's store alone. Runs inside the write transaction that
   * marks the command as applied, and runs again after any failure.
   */
  apply(context: CommandApplyContext, input: Input, lease: StateLease): Result | Promise<Result>
  /** Commands that share it are applied in order, and a failure holds back only them. */
  orderingKey?(input: Input): string | undefined
  /** What the command is about. Lists of pending commands can be asked for one subject. */
  subject?(input: Input): string
  /** Joins the metadata of the command's mutation. */
  meta?(input: Input): Record<string, unknown>
  /** With it the result is stored, and can be read after a restart. */
  result?(value: unknown): Result
  committed?(input: Input, lease: StateLease, result: Result): unknown
  /** How columns of an uploaded row follow from the command that wrote it, by table and column. */
  uploadFields?: Record<
    string,
    Record<string, (input: Input, row: { rowId: string; owner: string }) => unknown>
  >
}

export function decodePayload<Input>(
  definition: Pick<AccountCommandDefinition<Input>, 'decode'>,
  payload: string,
): Input {
  return definition.decode(JSON.parse(payload))
}
