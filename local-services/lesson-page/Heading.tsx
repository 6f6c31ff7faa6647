import { useEffect, useRef, type ReactNode } from 'react'

/** Takes the focus, so that a screen reader and the Tab key begin each new screen at its top. */
export function Heading({ children }: { children: ReactNode }) {
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => heading.current?.focus({ preventScroll: true }), [])
  return (
    <h1 ref={heading} tabIndex={-1}>
      {children}
    </h1>
  )
}
