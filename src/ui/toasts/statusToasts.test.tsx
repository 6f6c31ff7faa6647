// @vitest-environment jsdom
import type { ToastManager, ToastShowOptionsWithComponent } from 'heroui-native/toast'
import { beforeEach, expect, it, vi } from 'vitest'
import { presentStatusNotice } from './statusToasts'

/** As the kit's host does: it shows what it is told, and tells once it is hidden. */
function createToastHost() {
  // Holds what is on the screen in the order it was shown; `shown()` on the result reduces it to
  // the durations, by which the tests tell notices apart.
  let shown: ToastShowOptionsWithComponent[] = []
  const toast: ToastManager = {
    show(options) {
      shown.push(options as ToastShowOptionsWithComponent)
      return String(shown.length)
    },
    hide() {
      // The list is emptied before the callbacks run, so an `onHide` already finds the host
      // without notices.
      const hidden = shown
      shown = []
      for (const { onHide } of hidden) onHide?.()
    },
  }
  return { toast, shown: () => shown.map(({ duration }) => duration) }
}

let host = createToastHost()
const present = (duration: number) => presentStatusNotice(host.toast, { label: 'ok', duration })

// The current notice is kept in a module variable that outlives a test. Hiding on the old host
// runs `onHide`, which clears it; otherwise the next test's first notice would release one on a
// host no longer in use.
beforeEach(() => {
  host.toast.hide('all')
  host = createToastHost()
})

it('shows one notice at a time, and a late release leaves the newer one', () => {
  const releaseFirst = present(1)
  const releaseSecond = present(2)
  expect(host.shown()).toEqual([2])
  // The second call has already ended the first notice, so this returns before `hide('all')`,
  // which would take notice 2 down as well.
  releaseFirst()
  expect(host.shown()).toEqual([2])
  releaseSecond()
  expect(host.shown()).toEqual([])
})

it('touches nothing when it is released after it has ended by itself', () => {
  const release = present(1)
  host.toast.hide('all')
  // The spy comes after the host's own hide, so it counts only what `release` does.
  const hide = vi.spyOn(host.toast, 'hide')
  release()
  release()
  expect(hide).not.toHaveBeenCalled()
})
