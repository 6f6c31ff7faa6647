import { createListeners } from './listeners'

/** One frozen snapshot, replaced whole, and those who want to hear of it. */
export function createSnapshotStore<T extends object>(initial: T) {
  let snapshot: Readonly<T> = Object.freeze({ ...initial })
  const { subscribe, notify } = createListeners()
  const update = (change: Partial<T>): void => {
    const next = { ...snapshot, ...change }
    if (shallowEqual(next, snapshot)) return // nothing changed, so nothing is drawn again
    snapshot = Object.freeze(next)
    notify()
  }
  return { getSnapshot: () => snapshot, subscribe, update }
}

export function shallowEqual(left: object, right: object): boolean {
  const leftEntries = Object.entries(left)
  const rightValues = right as Record<string, unknown>
  return (
    leftEntries.length === Object.keys(right).length &&
    leftEntries.every(([key, value]) => key in right && Object.is(value, rightValues[key]))
  )
}
