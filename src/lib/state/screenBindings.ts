/*
 * Connects reads, resources and operations to React components through `useSyncExternalStore`. The
 * hooks hand over the contract's own `subscribe` and `snapshot`; without a contract they fall back
 * to a fixed snapshot and a subscription that never calls back.
 */
import { useCallback, useSyncExternalStore } from 'react'
import type { ReadContract, ReadSnapshot } from '@/lib/query/reads'
import type { OperationObservation, OperationSnapshot } from './operationObservation'
import type { ResourceContract, ResourceSnapshot } from './stateResource'

/** What a screen sees while it has nothing to read yet. */
const closedRead: ReadSnapshot<never> = Object.freeze({
  availability: 'closed',
  data: null,
  activity: 'idle',
  freshness: 'unknown',
  completeness: 'unknown',
  error: null,
})
/**
 * One shared object, because React compares snapshots by identity: building a new one on each call
 * would make it render without end.
 */
const closedResource: ResourceSnapshot<never> = Object.freeze({ ...closedRead, origin: 'unknown' })

const subscribeToNothing = () => () => {}

/** The read's snapshot, drawn again on every change; while not active, only with the screen itself. */
export function useRead<T>(
  read: ReadContract<T> | null | undefined,
  { active = true }: { active?: boolean } = {},
): ReadSnapshot<T> {
  // React subscribes again whenever it gets a different function. Keeping this one until `read` or
  // `active` changes avoids that on ordinary renders.
  const subscribe = useCallback(
    (listener: () => void) => (read && active ? read.subscribe(listener) : subscribeToNothing()),
    [read, active],
  )
  // `active` plays no part here, so an inactive screen still gets the current snapshot whenever it
  // renders.
  return useSyncExternalStore<ReadSnapshot<T>>(subscribe, read ? read.snapshot : () => closedRead)
}

export function useResource<T>(
  resource: ResourceContract<T> | null | undefined,
): ResourceSnapshot<T> {
  return useSyncExternalStore<ResourceSnapshot<T>>(
    resource ? resource.subscribe : subscribeToNothing,
    resource ? resource.snapshot : () => closedResource,
  )
}

export function useOperation<Result>(
  operation: OperationObservation<Result> | null | undefined,
): OperationSnapshot<Result> | null {
  return useSyncExternalStore(
    operation ? operation.subscribe : subscribeToNothing,
    operation ? operation.snapshot : () => null,
  )
}
