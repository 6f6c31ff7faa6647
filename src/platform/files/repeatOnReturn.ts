import { appState } from '../app-state'

const isSeen = () => appState.current() === 'active'

/**
 * The system breaks off what an application downloads while the learner is elsewhere. That is no
 * failure: it begins again when they return.
 */
export async function repeatOnReturn<Result>(
  attempt: () => Promise<Result>,
  signal: AbortSignal,
): Promise<Result> {
  let wasLeft = !isSeen()
  const unsubscribe = appState.subscribe(() => void (wasLeft ||= !isSeen()))
  try {
    return await attempt()
  } catch (error) {
    signal.throwIfAborted()
    if (!wasLeft) throw error
  } finally {
    unsubscribe()
  }
  await untilSeen(signal)
  return repeatOnReturn(attempt, signal)
}

async function untilSeen(signal: AbortSignal): Promise<void> {
  let unsubscribe = () => {}
  await new Promise<void>((resolve) => {
    const look = () => (isSeen() || signal.aborted) && resolve()
    unsubscribe = appState.subscribe(look)
    signal.addEventListener('abort', look)
    look()
  })
  unsubscribe()
  signal.throwIfAborted()
}
