import type { QueryClient } from '@tanstack/react-query'
import {
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type Dispatch,
  type SetStateAction,
} from 'react'
import { getServiceConnectivitySnapshot } from '@/lib/connectivity/serviceConnectivity'
import { getSessionQueryClient } from '@/lib/query/accountSession'

// All screens are unmounted while the connection is lost. State that has to survive this is kept
// here, in one map for each session's query client.
const memories = new WeakMap<QueryClient, Map<string, unknown>>()

/** State of the signed-in session that outlives its screens. */
export function sessionMemory(): Map<string, unknown> {
  const client = getSessionQueryClient()
  const memory = memories.get(client) ?? new Map<string, unknown>()
  memories.set(client, memory)
  return memory
}

/** Like `useState`, but for as long as the session lasts. */
export function useSessionState<T>(
  name: string,
  initial: () => T,
): [T, Dispatch<SetStateAction<T>>] {
  const [memory] = useState(sessionMemory)
  const [value, setValue] = useState(() => (memory.has(name) ? (memory.get(name) as T) : initial()))
  useEffect(() => void memory.set(name, value), [memory, name, value])
  return [value, setValue]
}

/**
 * Like `useState`, but a lost connection doesn't lose it: afterwards it begins with what `resume`
 * makes of it. Whoever leaves the screen by themselves finds it as new the next time.
 */
export function useUnfinished<T>(
  name: string,
  initial: () => T,
  resume = (left: T) => left,
): [T, Dispatch<SetStateAction<T>>] {
  const key = `unfinished:${name}`
  const [value, setValue] = useState(() => {
    const memory = sessionMemory()
    return memory.has(key) ? resume(memory.get(key) as T) : initial()
  })
  const latest = useRef(value)
  useLayoutEffect(() => void (latest.current = value))
  useLayoutEffect(() => {
    sessionMemory().delete(key)
    return () => {
      const isCutOff = getServiceConnectivitySnapshot().status === 'unavailable'
      if (isCutOff) sessionMemory().set(key, latest.current)
    }
  }, [key])
  return [value, setValue]
}
