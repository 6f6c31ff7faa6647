import { useLayoutEffect, useRef, type ReactNode } from 'react'

/** Takes the focus, so that a screen reader and the Tab key begin each new screen at its top. */
export function Heading({ children }: { children: ReactNode }) {
  const heading = useRef<HTMLHeadingElement>(null)
  // At once: a key that is pressed before the next frame would press whatever has the focus till then.
  useLayoutEffect(() => heading.current?.focus({ preventScroll: true }), [])
  return (
    <h1 ref={heading} tabIndex={-1}>
      {children}
    </h1>
  )
}
