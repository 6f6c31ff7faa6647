import type { WhenLaidOut } from './contract'

/** A phone lays out every page. */
export const whenLaidOut: WhenLaidOut = (_view, measure) => {
  measure()
  return () => {}
}
