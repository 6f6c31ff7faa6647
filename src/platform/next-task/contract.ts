/** Runs something in a turn of its own, as soon as possible: input and drawing may come before it. */
export type RunNextTask = (task: () => void) => void
