// @vitest-environment jsdom
import { expect, it, vi } from 'vitest'
import { modalFocus } from './index.web'

const element = (id: string) => document.getElementById(id)!
const silent = () => [...document.querySelectorAll('[inert]')].map(({ id }) => id)
const pressEscape = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))

it('a dialog that comes in under a sheet waits for it', () => {
  document.body.innerHTML = `
    <div id="root"><button id="opener"></button><div id="dialog"></div></div>
    <div id="sheet"><button id="help"></button></div>`
  element('opener').focus()
  const leaveSheet = modalFocus.enter(element('sheet'))
  element('help').focus() // as the sheet's host does

  const closeDialog = vi.fn()
  const leaveDialog = modalFocus.enter(element('dialog'), closeDialog)
  pressEscape()
  expect([silent(), closeDialog.mock.calls]).toEqual([['root'], []])

  leaveSheet()
  element('sheet').remove()
  expect([silent(), document.activeElement!.id]).toEqual([['opener'], 'dialog'])
  pressEscape()
  expect(closeDialog).toHaveBeenCalledOnce()

  leaveDialog()
  expect([silent(), document.activeElement!.id]).toEqual([[], 'opener'])
})
