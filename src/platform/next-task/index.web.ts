import type { RunNextTask } from './contract'

// Browsers stretch timers that set each other to 4 ms; messages they deliver at once.
const { port1, port2 } = new MessageChannel()
const tasks: (() => void)[] = []
port1.onmessage = () => tasks.shift()?.()

export const runNextTask: RunNextTask = (task) => {
  tasks.push(task)
  port2.postMessage(null)
}
