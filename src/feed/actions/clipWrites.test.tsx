// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { readySpace } from '@/learning/saves/savedSources'
import { usePlaybackWindow } from '@/learning/session/usePlaybackWindow'
import { PlaybackWindowConflictError } from '@/lib/actions/playbackWindow'
import { appApi } from '@/lib/http/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { useClipReview } from './review/useClipReview'
import { useClipSave } from './save/useClipSave'

const application = setUpApplication()
const { clips } = loadContent()
let space: string
let signOut = () => {}

beforeEach(async () => {
  const account = await application.control.createAccount({ manager: true })
  space = account.spaceId!
  signOut = application.signIn(account)
  await readySpace(space)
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

it('drops the middle one of three quick saves and unsaves, and ends as the last one asked', async () => {
  const save = use(() => useClipSave(space, clips[0]!.id))
  await expect.poll(() => save.current.loading).toBe(false)
  const answers = await act(() =>
    Promise.all([true, false, true, true].map((saved) => save.current.setSaved(saved))),
  )
  expect([answers, save.current.saved]).toEqual([[false, false, true, undefined], true])
  expect(await powerSyncDatabase.getAll('SELECT id FROM local_state_commands')).toHaveLength(1)
})

it('shows the server’s verdict after another manager was quicker', async () => {
  const { id } = clips[1]!
  const review = use(() => useClipReview(id, true))
  await expect(review.current.revise(true)).rejects.toThrow('暂时无法确认，请重试。')
  await expect.poll(() => review.current.review?.qualified).toBe(true)
  const revoke = { qualified: false, expectedQualified: true, reason: 'picture' }
  await appApi.reviseClipQualification(id, revoke)

  await expect(review.current.revise(false, 'accent')).rejects.toMatchObject({
    fault: { category: 'conflict' },
  })
  await expect.poll(() => review.current.review?.qualified).toBe(false)
  await review.current.revise(true)
  await expect
    .poll(() => review.current)
    .toMatchObject({ review: { qualified: true }, error: null })
})

describe('trimming a clip', () => {
  it('plays the new window at once, and only on pages of the same media', async () => {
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
})
