// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { readySpace } from '@/learning/saves/savedSources'
import { PlaybackWindowConflictError } from '@/lib/actions/playbackWindow'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { usePlaybackWindow } from './usePlaybackWindow'

const application = setUpApplication()
const { clips } = loadContent()
let signOut = () => {}

beforeEach(async () => {
  const account = await application.control.createAccount({ manager: true })
  signOut = application.signIn(account)
  await readySpace(account.spaceId!)
})
afterEach(() => {
  cleanup()
  signOut()
})

function use<Result>(hook: () => Result) {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={getSessionQueryClient()}>{children}</QueryClientProvider>
  )
  return renderHook(hook, { wrapper }).result
}

it('plays a trimmed clip in its new window at once, and only on pages of the same media', async () => {
  const { id, media } = clips[2]!
  const page = use(() => usePlaybackWindow(id, media.digest))
  const others = use(() => [
    usePlaybackWindow(id, 'f'.repeat(64)).current,
    usePlaybackWindow(id, media.digest, 99).current,
  ])
  let saving!: Promise<unknown>
  act(() => {
    // The second one doesn't know of the first, and is no conflict all the same.
    saving = Promise.all(
      [100, 200].map((start) => page.current.setWindow(start, 900, 0, media.durationMs)),
    )
  })
  expect(page.current.current).toMatchObject({ startMs: 200 })
  await act(() => saving)
  expect(page.current.current).toMatchObject({ clipId: id, startMs: 200, endMs: 900 })
  expect(others.current).toEqual([undefined, undefined])
})

it('adopts a window that was changed elsewhere, and sends nothing that waited behind', async () => {
  const { id, media } = clips[3]!
  const theirs = { startMs: 50, endMs: 700 }
  application.control.reviseClip(id, theirs, { startMs: 0, endMs: media.durationMs })
  const page = use(() => usePlaybackWindow(id, media.digest))
  const failures = await act(() =>
    Promise.all(
      [100, 200].map((start) =>
        page.current.setWindow(start, 900, 0, media.durationMs).catch((error) => error),
      ),
    ),
  )
  for (const failure of failures) {
    expect(failure).toBeInstanceOf(PlaybackWindowConflictError)
    expect(failure.current).toMatchObject(theirs)
  }
  await expect.poll(() => page.current.current).toMatchObject(theirs)
})
