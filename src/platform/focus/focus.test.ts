// @vitest-environment jsdom
import { expect, it, vi } from 'vitest'
import { focus } from './index.web'

const element = (id: string) => document.getElementById(id)!
const focused = () => document.activeElement!.id
const silent = () => [...document.querySelectorAll('[inert]')].map(({ id }) => id)
const pressEscape = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
const press = (id: string) => {
  element(id).focus()
  element(id).click()
}
const drawn = () => new Promise(requestAnimationFrame)

it('a dialog that comes in under a sheet waits for it', async () => {
  document.body.innerHTML = `
    <div id="root"><button id="opener"></button><div id="dialog"></div></div>
    <div id="sheet"><button id="help"></button></div>`
  press('opener')
  const leaveSheet = focus.enterWindow(element('sheet'))
  press('help')

  const closeDialog = vi.fn()
  const leaveDialog = focus.enterWindow(element('dialog'), { onEscape: closeDialog })
  pressEscape()
  expect([silent(), closeDialog.mock.calls]).toEqual([['root'], []])

  leaveSheet()
  element('sheet').remove()
  await drawn()
  expect([silent(), focused()]).toEqual([['opener'], 'dialog'])
  pressEscape()
  expect(closeDialog).toHaveBeenCalledOnce()

  leaveDialog()
  await drawn()
  expect([silent(), focused()]).toEqual([[], 'opener'])
})

it('closes a window by Escape from a text field, unless that cancels a candidate', () => {
  document.body.innerHTML = '<div id="sheet"><input id="field" /></div>'
  element('field').addEventListener('keydown', (event) => event.stopPropagation())
  const onEscape = vi.fn()
  const leave = focus.enterWindow(element('sheet'), { onEscape })
  const type = (init: KeyboardEventInit) =>
    element('field').dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, ...init }),
    )
  type({ isComposing: true })
  expect(onEscape).not.toHaveBeenCalled()
  type({})
  expect(onEscape).toHaveBeenCalledOnce()
  leave()
})

it.each([
  { first: 'popover', why: 'the popover had closed before' },
  { first: 'question', why: 'the popover closes behind the question' },
])('a question asked from a popover leads back to what had opened that: $why', async (row) => {
  document.body.innerHTML = `
    <button id="node"></button>
    <div id="popover"><button id="jump"></button></div>
    <div id="question"><button id="cancel"></button></div>`
  press('node')
  const leavePopover = focus.enterWindow(element('popover'), { onEscape() {} })
  press('jump')
  const closePopover = () => {
    leavePopover()
    element('popover').remove()
  }
  if (row.first === 'popover') closePopover()
  const leaveQuestion = focus.enterWindow(element('question'))
  if (row.first === 'question') closePopover()
  press('cancel')
  leaveQuestion()
  element('question').remove()
  await drawn()
  expect(focused()).toBe('node')
})

it('a control that was drawn anew meanwhile has the focus', async () => {
  const toolbar = '<button id="filter"></button><button id="search" aria-label="Search"></button>'
  document.body.innerHTML = toolbar
  press('search')
  const leadBack = focus.noteOpening()
  document.body.innerHTML = '<input id="word">'
  press('word')
  document.body.innerHTML = toolbar
  leadBack()
  await drawn()
  expect(focused()).toBe('search')
})

it.each([
  { elsewhere: false, expected: 'save', why: 'the learner waits' },
  { elsewhere: true, expected: 'close', why: 'the learner has gone on' },
])('after a control was busy, the focus is on "$expected" when $why', async (row) => {
  document.body.innerHTML = '<button id="save"></button><button id="close"></button>'
  const save = element('save') as HTMLButtonElement
  press('save')
  save.disabled = true
  save.blur() // as a browser does by itself
  await Promise.resolve()
  if (row.elsewhere) element('close').focus()
  save.disabled = false
  await Promise.resolve()
  expect(focused()).toBe(row.expected)
})
