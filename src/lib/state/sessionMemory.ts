import type { QueryClient } from '@tanstack/react-query'
import { useEffect, useState, type Dispatch, type SetStateAction } from 'react'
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
