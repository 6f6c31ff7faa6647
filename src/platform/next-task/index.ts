import type { RunNextTask } from './contract'

// `setImmediate` would run it in the same turn here.
export const runNextTask: RunNextTask = (task) => void setTimeout(task, 0)
