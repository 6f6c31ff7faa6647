import type { QueryClient } from '@tanstack/react-query'
import { useEffect, useState, type Dispatch, type SetStateAction } from 'react'
import { getSessionQueryClient } from '@/lib/query/accountSession'

// All screens go when the connection does, and come back with it. What has to be as the learner left
// it lies here meanwhile, with the session's query client: another session gets another one.
const memories = new WeakMap<QueryClient, Map<string, unknown>>()

/** What this session remembers whatever is on the screen. */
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
