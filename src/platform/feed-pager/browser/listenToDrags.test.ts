// @vitest-environment jsdom
import { expect, it } from 'vitest'
import type { Paging } from '../Paging'
import { listenToDrags } from './listenToDrags'

/** Each browser tells of a finger in its own way. "off" and "on" is what the screen does to the button. */
it.each([
  {
    why: 'Firefox, where a disabled button gets no more touches',
    input: 'pointerdown touchstart pointermove touchmove off pointermove pointermove pointerup',
  },
  {
    why: 'Firefox, from a button that is still disabled',
    input: 'off pointerdown pointermove on pointermove touchmove pointermove pointerup touchend',
  },
  {
    why: 'Chromium, from a disabled button',
    input:
      'off pointerdown touchstart pointermove touchmove pointermove touchmove pointerup touchend',
  },
])('follows a swipe to its end in $why', async ({ input }) => {
  const calls: string[] = []
  const paging = {
    beginDrag: () => calls.push('begin'),
    drag: () => {},
    endDrag: () => calls.push('end'),
    cancelDrag: () => calls.push('cancel'),
  }
  document.body.innerHTML = '<div><button>Pause</button></div>'
  const button = document.querySelector('button')!
  const listening = new AbortController()
  listenToDrags({
    frame: button.parentElement!,
    axis: 'y',
    paging: paging as unknown as Paging,
    signal: listening.signal,
  })
  let clientY = 500
  for (const type of input.split(' ')) {
    if (type === 'off' || type === 'on') button.disabled = type === 'off'
    else if (type.startsWith('pointer')) {
      if (type === 'pointermove') clientY -= 30
      const finger = { pointerType: 'touch', isPrimary: true, clientY, bubbles: true }
      button.dispatchEvent(new PointerEvent(type, finger))
    } else {
      const touch = { identifier: 1, clientX: 0, clientY } as Touch
      const touches = { value: [touch] }
      const event = new TouchEvent(type, { bubbles: true })
      button.dispatchEvent(
        Object.defineProperties(event, { touches, changedTouches: touches }) as TouchEvent,
      )
    }
  }
  await new Promise((resolve) => setTimeout(resolve))
  listening.abort()
  expect(calls).toEqual(['begin', 'end'])
})
