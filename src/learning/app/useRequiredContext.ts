/*
 * Reads a context and throws on null, so callers get a value without checking.
 */
import { useContext, type Context } from 'react'

export function useRequiredContext<T>(context: Context<T | null>): T {
  const value = useContext(context)
  if (value === null) throw new Error('Learning state requires LearningAppProvider.')
  return value
}
