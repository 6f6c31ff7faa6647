// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, it, onTestFinished } from 'vitest'
import { signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { initializeUserData } from '@/lib/replica/userData'
import { shortTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'
import { setUpApplication } from '../../../local-services/application.ts'
import { playbackPreference } from './playbackPreferences'
import { usePlaybackSpeed } from './usePlaybackSpeed'

const application = setUpApplication()
const page = { owner: 'me', clipId: 'one', active: true, transcript: shortTranscript }
const patiently = { timeout: 60_000 }

afterEach(cleanup)

it("keeps a guest's own rate until they leave the clip", () => {
  const { result, rerender } = renderHook(usePlaybackSpeed, { initialProps: page })
  act(() => result.current.setManual(0.754))
  expect(result.current).toMatchObject({ rate: 0.75, status: 'manual', persistenceError: false })
  rerender({ ...page, active: false })
  rerender(page)
  expect(result.current.rate).toBe(1)
})

it('shows edits at once, builds each on the last, and never the old value again', async () => {
  const signOut = application.signIn(await application.control.createAccount())
  onTestFinished(() => signOutPreservingUserData(async () => signOut()))
  await initializeUserData()
  const shown: string[] = []
  const { result } = renderHook(() => {
    const speed = usePlaybackSpeed(page)
    shown.push(`${speed.mode} ${speed.target}`)
    return speed
  })
  const setting = playbackPreference()
  await act(() => setting.get())

  shown.length = 0
  act(() => {
    result.current.setTarget(5.04)
    result.current.setManual(1.5)
  })
  const stored = { data: { value: { mode: 'manual', target: 5 } }, activity: 'idle' }
  await waitFor(() => expect(setting.snapshot()).toMatchObject(stored), patiently)
  expect([...new Set(shown)]).toEqual(['manual 5'])
})
