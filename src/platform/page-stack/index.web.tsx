import { useEffectEvent, useLayoutEffect, useRef, useState, type CSSProperties } from 'react'
import { View } from 'react-native'
import type { PageStack as PlatformPageStack, StackPage } from './contract'

type Move = { from: StackPage; to: StackPage; kind: 'push' | 'pop' }

const OUTSIDE = { push: 'translateX(100%)', modal: 'translateY(100%)' }
const TIMING = { duration: 280, easing: 'cubic-bezier(0.2, 0.9, 0.25, 1)' }
const LAYER: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'flex',
  outline: 'none',
  isolation: 'isolate',
}

// The navigation kit's stack is a bare view in browsers, and sends no events. This one keeps to the
// protocol of the phones'. Nothing dismisses a page here but its owner.
export const PageStack: PlatformPageStack = ({ name, pages, onEvent }) => {
  const top = pages.at(-1)!
  const [lastTop, setLastTop] = useState(top)
  const [move, setMove] = useState<Move | null>(null)
  if (lastTop !== top) {
    setLastTop(top)
    const kind = pages.some(({ key }) => key === lastTop.key) ? 'push' : 'pop'
    if (lastTop.key !== top.key) setMove({ from: lastTop, to: top, kind })
  }
  const layers = useRef(new Map<string, HTMLElement>())
  const focusedIn = useRef(new WeakMap<HTMLElement, HTMLElement>())
  const report = useEffectEvent(onEvent)

  useLayoutEffect(() => {
    if (!move) return
    const { from, to, kind } = move
    const [leaving, coming] = [layers.current.get(from.key)!, layers.current.get(to.key)!]
    report(from.key, 'will_disappear')
    report(to.key, 'will_appear')
    if (!coming.contains(document.activeElement))
      (focusedIn.current.get(coming) ?? coming).focus({ preventScroll: true })
    return slide(kind === 'push' ? coming : leaving, move, () => {
      setMove(null)
      report(from.key, 'disappear')
      report(to.key, 'appear')
    })
  }, [move])

  const drawn = move?.kind === 'pop' ? [...pages, move.from] : pages
  return (
    // Clipped and not hidden: a browser would scroll to a focused field of the page that slides in.
    <div style={{ flex: 1, position: 'relative', overflow: 'clip' }}>
      {drawn.map(({ key, content }) => (
        <div
          key={key}
          data-testid={`${name}-${key}`}
          tabIndex={-1}
          inert={key !== top.key}
          aria-hidden={key !== top.key}
          style={LAYER}
          onFocus={({ currentTarget, target }) => focusedIn.current.set(currentTarget, target)}
          ref={(layer) => {
            layers.current.set(key, layer!)
            return () => void layers.current.delete(key)
          }}
        >
          <View
            style={{ flex: 1 }}
            onLayout={({ nativeEvent: { layout } }) =>
              onEvent(key, 'layout', { width: layout.width, height: layout.height })
            }
          >
            {content}
          </View>
        </div>
      ))}
    </div>
  )
}

/** Returns its stop, after which `onEnd` isn't called. */
function slide(layer: HTMLElement, { from, to, kind }: Move, onEnd: () => void): () => void {
  if (!layer.animate || matchMedia('(prefers-reduced-motion: reduce)').matches) {
    const frame = requestAnimationFrame(onEnd)
    return () => cancelAnimationFrame(frame)
  }
  const transform =
    kind === 'push' ? [OUTSIDE[to.presentation], 'none'] : ['none', OUTSIDE[from.presentation]]
  const animation = layer.animate({ transform }, { ...TIMING, fill: 'forwards' })
  animation.onfinish = onEnd
  return () => animation.cancel()
}
