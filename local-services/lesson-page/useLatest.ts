import { useLayoutEffect, useRef } from 'react'

/** For effects that must not start over with a value. Preact has no `useEffectEvent`. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value)
  useLayoutEffect(() => {
    latest.current = value
  })
  return latest
}
