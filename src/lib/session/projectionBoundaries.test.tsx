// @vitest-environment jsdom
import { useQuery } from '@tanstack/react-query'
import { act, cleanup, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { createSessionQueryClient, getSessionQueryClient } from '@/lib/query/accountSession'
import { listSnapshotMeta } from '@/lib/query/listSnapshots'
import { createQueryRead } from '@/lib/query/reads'
import { simulateAppState } from '@/platform/app-state/index.node'
import { keyValue } from '@/platform/key-value'
import { AppLanguageBoundary } from './projectionBoundaries'
import { useRead, useResource } from '@/lib/state/screenBindings'
import { StateProvider } from './StateProvider'

/**
 * Unbinds the signed-in account again. It is set anew for each test and called after the screens
 * are gone.
 */
let signOut: () => void
beforeEach(() => {
  // The account id and the session id given here are repeated in the query keys of the list tests
  // below.
  signOut = bindAccessTokenProvider(() => 'token', 'anna', 'session', null)
  setInterfaceLanguage('en')
})
afterEach(() => {
  cleanup()
  signOut()
})

it('mounts afresh, without the old queries, when the interface language changes', () => {
  let mounts = 0
  function Screen() {
    // React runs the initialiser once per mount and not on later renders, so the counter tells a
    // fresh mount from a redraw.
    useState(() => (mounts += 1))
    return null
  }
  const client = getSessionQueryClient()
  // The defaults must be there before the data, since the query takes its `meta` from them when it
  // is created. That mark is what spares it in `replaceQueryProjection`.
  client.setQueryDefaults(['setting'], { meta: { languageIndependent: true } })
  client.setQueryData(['setting'], 'dark')
  render(
    <AppLanguageBoundary>
      <Screen />
    </AppLanguageBoundary>,
  )
  // Set only after the first render: the boundary's first mount finds no remembered projection and
  // already removes whatever depends on the language.
  client.setQueryData(['gloss'], 'dog')
  // The language is the boundary's React key, so changing it unmounts the old tree and runs
  // `startProjection` again, which drops 'gloss' and keeps 'setting'.
  act(() => setInterfaceLanguage('zh-CN'))
  expect(client.getQueryData(['gloss'])).toBeUndefined()
  expect(client.getQueryData(['setting'])).toBe('dark')
  expect(mounts).toBe(2)
})

it('stores what the learner saw when the application leaves the screen', async () => {
  render(<AppLanguageBoundary>clips</AppLanguageBoundary>)
  const write = vi.spyOn(keyValue, 'setItem')
  await getSessionQueryClient().query({
    queryKey: ['clips', 'anna', 'session'],
    queryFn: () => ['clip'],
    meta: listSnapshotMeta(['clips']),
  })
  // Any state other than 'active' makes the boundary flush its lists. Nobody awaits that flush, so
  // the write has to be polled for.
  simulateAppState('background')
  await expect.poll(() => write).toHaveBeenCalledTimes(1)
  expect(write.mock.lastCall?.[1]).toContain('["clip"]')
  simulateAppState('active')
})

it('stores it too when all screens are taken away at once', async () => {
  render(
    <StateProvider>
      <AppLanguageBoundary>clips</AppLanguageBoundary>
    </StateProvider>,
  )
  const write = vi.spyOn(keyValue, 'setItem')
  await getSessionQueryClient().query({
    queryKey: ['clips', 'anna', 'session'],
    queryFn: () => ['last clip'],
    meta: listSnapshotMeta(['clips']),
  })
  // There is no background event here: the unmount itself runs the effect's clean-up, and
  // `dispose` is the last chance to store the list.
  cleanup()
  // The account's databases, which open at the same time, note their owner there too.
  await expect
    .poll(() => write.mock.calls.map(([, value]) => value))
    .toContainEqual(expect.stringContaining('["last clip"]'))
})

it('shows the list of the last run until the server has answered', async () => {
  const slow = Promise.withResolvers<string>()
  // The first run takes the finished answer, the second run the one that stays open until the test
  // resolves it.
  const answers = [Promise.resolve('saved list'), slow.promise]
  function List() {
    const { data } = useQuery({
      queryKey: ['list', 'anna', 'session'],
      queryFn: () => answers.shift()!,
      meta: listSnapshotMeta(['list']),
    })
    return data ?? 'empty'
  }
  const start = () =>
    render(
      <StateProvider>
        <AppLanguageBoundary>
          <List />
        </AppLanguageBoundary>
      </StateProvider>,
    )
  const write = vi.spyOn(keyValue, 'setItem')
  start()
  await screen.findByText('saved list')
  cleanup()
  // Other values may be stored after it.
  const isStored = () => write.mock.calls.some(([, text]) => text.includes('saved list'))
  await expect.poll(isStored).toBe(true)
  createSessionQueryClient() // a new run: nothing is left in memory

  start()
  // The server's second answer is still open, so this text can only have come from storage.
  await screen.findByText('saved list')
  // An empty queue shows that the second request has gone out although a stored list was there to
  // show.
  expect(answers).toEqual([])
  slow.resolve('new list')
  await screen.findByText('new list')
})

// An active binding redraws by itself when the cache changes. An inactive one keeps 'first' on the
// screen until something else renders the component.
it.each([
  { active: true, shown: 'second' },
  { active: false, shown: 'first' },
])(
  'shows the $shown value of a read that is bound with active: $active',
  async ({ active, shown }) => {
    const read = createQueryRead({ queryKey: ['word'], queryFn: () => 'first' })
    // Fills the cache before the first render, so that `Word` begins with 'first' instead of
    // nothing.
    await read.get()
    function Word() {
      return useRead(read, { active }).data?.value
    }
    const { rerender } = render(<Word />)
    await act(async () => void getSessionQueryClient().setQueryData(['word'], 'second'))
    screen.getByText(shown)
    // Even the inactive binding hands out the current value once its component is rendered again.
    rerender(<Word />)
    screen.getByText('second')
  },
)

it('shows one closed snapshot where there is nothing to read', () => {
  const seen: unknown[] = []
  function Empty() {
    // Each render adds two entries, so after two renders 0 and 2 come from `useRead`, 1 and 3 from
    // `useResource`.
    seen.push(useRead(null), useResource(undefined))
    return null
  }
  render(<Empty />).rerender(<Empty />)
  // `toBe` compares identity: an equal but newly made snapshot on each render would fail here.
  expect(seen[0]).toBe(seen[2])
  expect(seen[1]).toBe(seen[3])
  expect(seen[1]).toMatchObject({
    availability: 'closed',
    data: null,
    error: null,
    origin: 'unknown',
  })
})
