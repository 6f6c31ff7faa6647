import { cloneElement, isValidElement } from 'react'
import type { ReactNode } from 'react'
import { cn } from './classNames'
import type { ClassNames } from './classNames'

type Properties = Record<string, unknown>

/**
 * Draws its single child with its own properties added. The child wins, except that classes and
 * styles add up and that both handlers of one event run, the child's first.
 */
export function Slot({ children, ...given }: Properties & { children?: ReactNode }) {
  if (!isValidElement<Properties>(children)) return null
  const own = children.props
  const merged: Properties = { ...given, ...own }
  for (const name of Object.keys(given)) {
    const [outer, inner] = [given[name], own[name]]
    if (/^on[A-Z]/.test(name) && typeof outer === 'function' && typeof inner === 'function') {
      merged[name] = (...args: unknown[]) => {
        inner(...args)
        outer(...args)
      }
    }
  }
  merged.className = cn(given.className as ClassNames, own.className as ClassNames)
  merged.style = [given.style, own.style]
  return cloneElement(children, merged)
}
