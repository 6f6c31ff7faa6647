// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest'
import { backButton } from './index.web'

const router = vi.fn()
window.addEventListener('popstate', () => router(history.state.id))

/** One move through the history takes two turns here, and at most two more follow from it. */
async function moved() {
  for (let turn = 0; turn < 6; turn += 1) await new Promise(setImmediate)
}
const back = (distance = -1) => (history.go(distance), moved())
const browserBack = () => (history.back(), moved())
const openPage = (id: string) => history.pushState({ id }, '')
function open() {
  const closed = vi.fn(() => close())
  const close = backButton.consume(closed)
  return { closed, close }
}

let test = 0
let [below, page] = ['', '']
beforeEach(() => {
  test += 1
  ;[below, page] = [`below ${test}`, `page ${test}`]
  openPage(below)
  openPage(page)
  router.mockClear()
})

it('closes what is open, the last first, and then leaves the page', async () => {
  const [sheet, dialog] = [open(), open()]
  await browserBack()
  expect([dialog.closed.mock.calls.length, sheet.closed.mock.calls.length]).toEqual([1, 0])
  await browserBack()
  expect([sheet.closed.mock.calls.length, router.mock.calls]).toEqual([1, []])
  await browserBack()
  expect(router.mock.calls).toEqual([[below]])
})

it('leaves the page at once when everything was closed by other means', async () => {
  open().close()
  open().close()
  await browserBack()
  await moved()
  expect(router.mock.calls).toEqual([[below]])
})

it('keeps the router to its own entries', async () => {
  const sheet = open()
  history.replaceState({ id: page }, '') // as after each change of its state
  openPage('above')
  open().close()
  await back()
  expect(router.mock.calls).toEqual([[page]])
  await back()
  expect(router.mock.calls).toEqual([[page], [below]])
  sheet.close()

  openPage(page)
  open().close()
  openPage('above')
  router.mockClear()
  await back(-2) // over a page on which something was open
  expect(router.mock.calls).toEqual([[below]])
})

it('leaves a page at once that was opened while something below it was closing', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const sheet = open()
  open()
  await browserBack()
  openPage('above')
  vi.runAllTimers()
  vi.useRealTimers()
  await browserBack()
  expect([sheet.closed.mock.calls, router.mock.calls]).toEqual([[], [[page]]])
  sheet.close()
})

it('takes the Escape key for what is open, and then for the page', async () => {
  const pressEscape = () => {
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
    return moved()
  }
  const sheet = open()
  await pressEscape()
  expect([sheet.closed.mock.calls.length, router.mock.calls]).toEqual([1, []])
  await pressEscape()
  expect(router.mock.calls).toEqual([[below]])
})
