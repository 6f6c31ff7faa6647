// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { AuthProvider } from '@/account/AuthProvider'
import { createSessionQueryClient, getSessionQueryClient } from '@/lib/query/accountSession'
import { scriptedSession, scriptedUser, signInScript } from '@/platform/sign-in-kit/index.node'
import { currentFailure } from '@/ui/failure-dialog/failureDialog'
import { releaseStartup } from '@/ui/startup/startup'
import { LearningAppProvider } from './LearningAppProvider'
import {
  useAccountVisible,
  useHomeVisible,
  useLearningNavigation,
  useNavigationActions,
} from './LearningNavigation'
import { useLearningSetup } from './LearningSetup'

const returnToShell = vi.fn()
const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={getSessionQueryClient()}>
    <AuthProvider>
      <LearningAppProvider routePath="/" returnToShell={returnToShell} showShell={returnToShell}>
        {children}
      </LearningAppProvider>
    </AuthProvider>
  </QueryClientProvider>
)
const render = () =>
  renderHook(
    () => ({
      setup: useLearningSetup(),
      navigation: useLearningNavigation(),
      actions: useNavigationActions(),
      accountVisible: useAccountVisible(),
    }),
    { wrapper },
  ).result
const signIn = (id: string) =>
  act(async () =>
    signInScript.report({
      session: scriptedSession({ id: `sess_${id}`, userId: id }),
      user: scriptedUser({ id }),
    }),
  )

beforeAll(releaseStartup) // nothing is held back any more
beforeEach(() => {
  signInScript.reset()
  createSessionQueryClient() // it remembers where the learner was
  returnToShell.mockClear()
  vi.stubGlobal('fetch', async () => new Response(null, { status: 204 }))
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

it('knows which page is in view, and that a screen over it hides it', () => {
  const app = render()
  act(() => app.current.actions.setActiveTab('account'))
  expect(app.current.accountVisible).toBe(true)
  act(() => app.current.actions.setShellFocused(false))
  expect(app.current.accountVisible).toBe(false)
})

it("doesn't draw a page again when the learner switches between two others", () => {
  const drawn = vi.fn()
  const HomePage = () => void drawn(useHomeVisible())
  const { result } = renderHook(useNavigationActions, {
    wrapper: ({ children }) =>
      wrapper({
        children: (
          <>
            <HomePage />
            {children}
          </>
        ),
      }),
  })
  act(() => result.current.setActiveTab('account'))
  drawn.mockClear()
  act(() => result.current.setActiveTab('center'))
  expect(drawn).not.toHaveBeenCalled()
})

it('asks for the management of wordbooks each time, also on their own page', () => {
  const app = render()
  act(() => app.current.actions.openStudyBooks())
  act(() => app.current.actions.openStudyBooks())
  expect(app.current.navigation).toEqual({ activeTab: 'center', manageBooksNonce: 2 })
})

it('gives whoever signs in a fresh start, without the screens of the one before', async () => {
  const app = render()
  const start = app.current.navigation.activeTab
  act(() => app.current.actions.setActiveTab('account'))
  expect(returnToShell).not.toHaveBeenCalled()
  await signIn('user_2')
  expect(returnToShell).toHaveBeenCalledTimes(1)
  expect(app.current.navigation.activeTab).toBe(start)
})

it('signs out once at a time, and says so when it fails', async () => {
  const app = render()
  await signIn('user_3')
  const asked = () => signInScript.steps.filter(([step]) => step === 'signOut').length
  signInScript.answer('signOut', new Error('no'))
  act(() => {
    void app.current.setup.handleSignOut()
    void app.current.setup.handleSignOut()
  })
  expect(app.current.setup.signOutBusy).toBe(true)
  await act(() => expect.poll(() => currentFailure()?.title).toBe('退出登录失败'))
  expect(asked()).toBe(1)
  expect(app.current.setup).toMatchObject({ signOutBusy: false, session: { id: 'sess_user_3' } })
})
