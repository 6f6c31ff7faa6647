import { useLayoutEffect, useRef, useState } from 'react'

type Actions = Record<string, (...parameters: never[]) => unknown>

/**
 * The same functions on every render, which call those of the latest one. For handlers that go to
 * memoised children; not to be called while rendering. The names are those of the first render.
 */
export function useStableActions<Latest extends Actions>(actions: Latest): Latest {
  const latest = useRef(actions)
  useLayoutEffect(() => void (latest.current = actions))
  const [stable] = useState(() =>
    Object.fromEntries(
      Object.keys(actions).map((name) => [
        name,
        (...parameters: never[]) => latest.current[name]?.(...parameters),
      ]),
    ),
  )
  return stable as Latest
}
