import { useEffect, useState } from 'react'

/** The longest time between the two taps of a double tap. */
const DOUBLE_TAP_MS = 300

/**
 * For the button that leads on, which stays in its place while it says something new: the second tap
 * of a double tap would skip what has just come. True for a moment, also at first.
 */
export function useIsNew(label: string): boolean {
  const [seen, setSeen] = useState<string>()
  useEffect(() => {
    const timer = setTimeout(() => setSeen(label), DOUBLE_TAP_MS)
    return () => clearTimeout(timer)
  }, [label])
  return seen !== label
}
