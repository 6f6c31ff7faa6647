import type { RunNextTask } from './contract'

// A timer takes a millisecond at least.
export const runNextTask: RunNextTask = (task) => void setImmediate(task)
