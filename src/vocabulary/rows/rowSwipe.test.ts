import { expect, it } from 'vitest'
import { dragOffset, releaseRow } from './rowSwipe'

const closed = { canAdd: true, isOpen: false }
const open = { canAdd: true, isOpen: true }
const withoutPanel = { canAdd: false, isOpen: false }

it.each([
  { x: -39, y: 0, panel: closed, toggles: false, isOpen: false, why: 'just short of the cue' },
  { x: -40, y: 0, panel: closed, toggles: true, isOpen: false, why: 'onto the cue' },
  { x: -90, y: 90, panel: closed, toggles: false, isOpen: false, why: 'as far down as left' },
  { x: 68, y: 0, panel: closed, toggles: false, isOpen: false, why: 'just short of the panel' },
  { x: 69, y: 0, panel: closed, toggles: false, isOpen: true, why: 'onto the panel' },
  { x: 200, y: 0, panel: withoutPanel, toggles: false, isOpen: false, why: 'right, with no panel' },
  { x: -68, y: 0, panel: open, toggles: false, isOpen: true, why: 'not far enough back' },
  { x: -69, y: 0, panel: open, toggles: false, isOpen: false, why: 'back from the panel' },
  { x: -300, y: 0, panel: open, toggles: false, isOpen: false, why: 'from the panel to the cue' },
])('decides a drag $why', ({ x, y, panel, toggles, isOpen }) => {
  expect(releaseRow({ x, y }, panel)).toEqual({ toggles, isOpen })
})

it('moves the content no further than what it uncovers', () => {
  const offsets = [
    dragOffset(-300, closed),
    dragOffset(300, closed),
    dragOffset(300, withoutPanel),
    dragOffset(-14, open),
  ]
  expect(offsets).toEqual([-56, 98, 0, 88])
})
