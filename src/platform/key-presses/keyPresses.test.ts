// @vitest-environment jsdom
import { expect, it, onTestFinished } from 'vitest'
import { keyPresses } from './index.web'

it.each([
  { elsewhere: false, focused: 'save', why: 'the learner waits' },
  { elsewhere: true, focused: 'close', why: 'the learner has gone on' },
])('after a control was busy, the focus is on "$focused" when $why', async (row) => {
  onTestFinished(keyPresses.start())
  document.body.innerHTML = '<button id="save"></button><button id="close"></button>'
  const [save, close] = document.querySelectorAll('button')
  save!.focus()
  save!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  save!.disabled = true
  save!.blur() // as a browser does by itself
  await Promise.resolve()
  if (row.elsewhere) close!.focus()
  save!.disabled = false
  await Promise.resolve()
  expect(document.activeElement!.id).toBe(row.focused)
})
