import type { ContractFault } from '@/lib/errors/contractFault'

/** One learner's write as the journal keeps it. Every later step reads it back from there. */
export type StateCommand = {
  readonly id: string
  readonly key: string
  /** Commands that share it are applied strictly in the order in which they were made. */
  readonly orderingKey: string
  readonly version: number
  /** JSON of the decoded input. */
  readonly payload: string
  readonly createdAt: string
}

export type CommandAcceptance = { readonly operationId: string; readonly acceptedAt: string }

export type CommandCommit<Result = unknown> = {
  readonly operationId: string
  readonly result: Result
  readonly committedAt: string
}

/** What is known of a command. It has at most one of `committed` and `rejected`, and then never changes again. */
export type CommandReceipt<Result = unknown> = {
  readonly command: StateCommand
  readonly acceptance: CommandAcceptance
  readonly committed?: CommandCommit<Result>
  readonly rejected?: { readonly fault: ContractFault; readonly rejectedAt: string }
}
