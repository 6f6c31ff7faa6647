import type { WhenLaidOut } from './contract'

/**
 * Under `content-visibility: hidden` each size that is read costs about as much as a layout of the page.
 * An observer there hears nothing until the page is displayed.
 */
export const whenLaidOut: WhenLaidOut = (view, measure) => {
  const element = view as unknown as Element | null
  if (!element || element.checkVisibility()) {
    measure()
    return () => {}
  }
  const observer = new ResizeObserver(() => {
    observer.disconnect()
    measure()
  })
  observer.observe(element)
  return () => observer.disconnect()
}
