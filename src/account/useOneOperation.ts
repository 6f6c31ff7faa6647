import { useRef } from 'react'

type Shown = { busy: boolean; error?: string | null }

/**
 * Runs what the learner asks for one thing at a time, and shows how it ends. What is asked for
 * meanwhile is dropped: two taps in one moment arrive before a disabled button is drawn.
 */
export function useOneOperation(show: (state: Shown) => void, wording: (error: unknown) => string) {
  const running = useRef(false)
  return {
    isRunning: () => running.current,
    async run(operation: () => Promise<void>): Promise<void> {
      if (running.current) return
      running.current = true
      show({ busy: true, error: null })
      try {
        await operation()
        show({ busy: false })
      } catch (error) {
        show({ busy: false, error: wording(error) })
      } finally {
        running.current = false
      }
    },
  }
}
