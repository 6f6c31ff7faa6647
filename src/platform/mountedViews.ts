import { useId, useLayoutEffect } from 'react'

/** For the variants of Node.js: keeps the latest props of each mounted view, for tests to play it. */
export function createMountedViews<Props>() {
  const views = new Map<string, Props & { instance: string }>()
  function useMountedView(props: Props): void {
    const instance = useId()
    useLayoutEffect(() => void views.set(instance, { ...props, instance }))
    useLayoutEffect(() => () => void views.delete(instance), [instance])
  }
  return { useMountedView, list: () => [...views.values()] }
}
