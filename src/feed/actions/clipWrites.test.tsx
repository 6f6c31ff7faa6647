// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { readySpace } from '@/learning/saves/savedSources'
import { appApi } from '@/lib/app-api/appApi'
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
