// @vitest-environment jsdom
import {
  focusManager,
  onlineManager,
  useQuery,
  useQueryClient,
  type QueryClient,
} from '@tanstack/react-query'
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { deviceEnvironment, setDeviceServicesAvailable } from '@/lib/device/deviceEnvironment'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { replicaQuery } from '@/lib/query/reads'
import { signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { simulateAppState, simulateMemoryWarning } from '@/platform/app-state/index.node'
import { simulateNetwork } from '@/platform/network/index.node'
import { StateProvider } from './StateProvider'

const syncRequests = vi.hoisted(() => [] as boolean[])
vi.mock('@/lib/account-sync/accountSync', async (load) => ({
  ...(await load<object>()),
  setAccountSyncActive: async (active: boolean) => void syncRequests.push(active),
}))

let signOut = () => {}
const signIn = (account: string) => {
  signOut = bindAccessTokenProvider(() => null, account, 'session', null)
}
beforeEach(() => {
  syncRequests.length = 0
  signIn('anna')
})
afterEach(() => {
  cleanup()
  signOut()
  simulateAppState('active')
  simulateNetwork({ type: 'WIFI', isConnected: true })
})

function Count() {
  const count = async () => {
    const rows = 'SELECT count(*) AS count FROM local_device_values'
    return (await powerSyncDatabase.get<{ count: number }>(rows)).count
  }
  const { data } = useQuery(replicaQuery(['count'], ['local_device_values'], count))
  return data === undefined ? 'loading' : `${data} rows`
}

const takeRequests = () => syncRequests.splice(0)

it('syncs while the application is in front and can reach the services', () => {
  render(<StateProvider>words</StateProvider>)
  expect(takeRequests()).toEqual([true])

  simulateAppState('background')
  expect([takeRequests(), focusManager.isFocused(), deviceEnvironment().foreground]).toEqual([
    [false],
    false,
    false,
  ])
  simulateAppState('active')
  expect([takeRequests(), focusManager.isFocused()]).toEqual([[true], true])

  simulateNetwork({ type: 'NONE', isConnected: false })
  expect([takeRequests(), onlineManager.isOnline()]).toEqual([[false], false])
  expect(deviceEnvironment()).toMatchObject({ networkType: 'NONE', connected: false })
  simulateNetwork({ type: 'CELLULAR' })
  expect([takeRequests(), onlineManager.isOnline()]).toEqual([[true], true])

  setDeviceServicesAvailable(false)
  expect([takeRequests(), onlineManager.isOnline()]).toEqual([[false], false])
  setDeviceServicesAvailable(true)
  expect([takeRequests(), onlineManager.isOnline()]).toEqual([[true], true])

  onlineManager.setOnline(false)
  simulateNetwork({ type: 'WIFI', isConnected: true })
  expect([takeRequests(), onlineManager.isOnline()]).toEqual([[], true])

  cleanup()
  expect(takeRequests()).toEqual([false])
  simulateAppState('background')
  expect(takeRequests()).toEqual([])
})

it('never syncs without an account', () => {
  signOut()
  render(<StateProvider>words</StateProvider>)
  simulateAppState('background')
  simulateAppState('active')
  expect(takeRequests()).toEqual([false])
})

it("shows what the replica holds as soon as it changes, and only to its owner's screens", async () => {
  render(
    <StateProvider>
      <Count />
    </StateProvider>,
  )
  // The first attempt came before the replica was open.
  await screen.findByText('0 rows', {}, { timeout: 60_000 })
  await act(() => powerSyncDatabase.execute("INSERT INTO local_device_values (id) VALUES ('a')"))
  await screen.findByText('1 rows', {}, { timeout: 60_000 })

  const old = getSessionQueryClient()
  cleanup()
  signOut()
  await Promise.resolve()
  expect(old.getQueryCache().getAll()).toEqual([])
})

it('goes on with what was being written when all screens were taken away, and after they are back', async () => {
  const screens = () => render(<StateProvider>words</StateProvider>)
  screens()
  await powerSyncDatabase.init()
  const isOnline = Promise.withResolvers<void>()
  const written = powerSyncDatabase.writeTransaction(async (transaction) => {
    await isOnline.promise
    await transaction.execute("INSERT INTO local_device_values (id) VALUES ('late')")
  })
  cleanup()
  screens()
  isOnline.resolve()
  await written
})

it('goes on showing changes after a sign-out that failed', async () => {
  signIn('carla')
  render(
    <StateProvider>
      <Count />
    </StateProvider>,
  )
  await screen.findByText('0 rows', {}, { timeout: 60_000 })
  const refuse = () => Promise.reject(new Error('No connection.'))
  await act(() => expect(signOutPreservingUserData(refuse)).rejects.toThrow('No connection.'))
  await screen.findByText('0 rows', {}, { timeout: 60_000 })
  await act(() => powerSyncDatabase.execute("INSERT INTO local_device_values (id) VALUES ('a')"))
  await screen.findByText('1 rows', {}, { timeout: 60_000 })
})

it("draws nothing for a guest while the tokens are an account's, and then keeps one client", async () => {
  const drawn: QueryClient[] = []
  const Screen = () => void drawn.push(useQueryClient())
  render(
    <StateProvider owner={[null, null]}>
      <Screen />
    </StateProvider>,
  )
  expect(drawn).toEqual([])
  act(() => signOut())
  await act(() => signOutPreservingUserData(async () => {}))
  expect(drawn.at(-1)).toBe(getSessionQueryClient())
})

it('runs the observers of a session from its first draw to its last', async () => {
  const log: string[] = []
  const observer = (name: string) => (client: object, owner: readonly unknown[]) => {
    log.push(`${name} starts for ${owner.join('/')}: ${client === getSessionQueryClient()}`)
    return () => log.push(`${name} stops`)
  }
  const observers = [observer('first'), observer('second')]
  const session = (account: string) => (
    <StateProvider key={account} observers={observers}>
      words
    </StateProvider>
  )
  const { rerender } = render(session('anna'))
  signIn('ben')
  rerender(session('ben'))
  expect(log).toEqual([
    'first starts for anna/session: true',
    'second starts for anna/session: true',
    'first stops',
    'second stops',
    'first starts for ben/session: true',
    'second starts for ben/session: true',
  ])
})

it('gives up idle study pages when memory runs short', async () => {
  render(<StateProvider>words</StateProvider>)
  const client = getSessionQueryClient()
  await client.query({ queryKey: ['page'], queryFn: () => 'entries', meta: { study: {} } })
  act(() => void simulateMemoryWarning())
  expect(client.getQueryData(['page'])).toBeUndefined()
})
