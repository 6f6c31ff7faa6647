import { QueryObserver, type QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createSessionQueryClient } from './accountSession'
import {
  invalidateWebAccountSnapshotViews,
  observeWebAccountSnapshots,
  webAccountSnapshot,
  type AccountSnapshotDefinition,
} from './webAccountSnapshot'

let client: QueryClient
beforeEach(() => {
  client = createSessionQueryClient()
  return observeWebAccountSnapshots(client)
})

function counter(more: Partial<AccountSnapshotDefinition<number, string>> = {}) {
  let served = 0
  const load = vi.fn(async () => ({ value: ++served }))
  const snapshot = webAccountSnapshot<number, string>({
    key: ['counter'],
    scope: null,
    tables: [],
    staleTime: 60_000,
    load,
    project: (value, rows) => [value, ...rows.map(({ id }) => id)].join('+'),
    ...more,
  })
  return { snapshot, load }
}

it('answers from the copy at hand, and renews what is computed from it when a newer one comes', async () => {
  const { snapshot, load } = counter()
  const shown = new QueryObserver(client, {
    queryKey: ['shown'],
    meta: { webAccountSnapshotSource: snapshot.source },
    queryFn: () => snapshot.read(client),
  })
  shown.subscribe(() => {})
  await expect.poll(() => shown.getCurrentResult().data).toBe('1')
  expect(await snapshot.read(client)).toBe('1')
  expect(load).toHaveBeenCalledTimes(1)

  const answer = Promise.withResolvers<{ value: number }>()
  load.mockReturnValueOnce(answer.promise)
  expect(await snapshot.read(client, undefined, true)).toBe('1')
  answer.resolve({ value: 2 })
  await expect.poll(() => shown.getCurrentResult().data).toBe('2')
})

it('asks once more when the time has passed at which a copy is outdated', async () => {
  const now = vi.spyOn(Date, 'now').mockReturnValue(1000)
  onTestFinished(() => void now.mockRestore())
  const { snapshot, load } = counter({ outdatedAt: () => 2000 })
  await snapshot.read(client)
  await snapshot.read(client)
  expect(load).toHaveBeenCalledTimes(1)
  now.mockReturnValue(2000)
  await snapshot.read(client)
  await expect.poll(() => snapshot.read(client)).toBe('2')
  expect(load).toHaveBeenCalledTimes(2)
})

it('fails only while there is no copy', async () => {
  const { snapshot, load } = counter({ staleTime: 0 })
  load.mockRejectedValueOnce(new Error('refused'))
  await expect(snapshot.read(client)).rejects.toThrow('refused')
  await snapshot.read(client)
  load.mockRejectedValueOnce(new Error('refused'))
  expect(await snapshot.read(client)).toBe('1')
})

it("shows what the device knows until the server's copy is there", async () => {
  const { snapshot, load } = counter({ readLocal: async () => 0 })
  const answer = Promise.withResolvers<{ value: number }>()
  load.mockReturnValueOnce(answer.promise)
  expect(await snapshot.read(client)).toBe('0')
  answer.resolve({ value: 7 })
  await expect.poll(() => snapshot.read(client)).toBe('7')
})

it('gives a reader whose view is cancelled the newer one', async () => {
  const readOverlay = vi.fn(async () => [{ table: 't', op: 'PUT' as const, id: 'new' }])
  readOverlay.mockImplementationOnce(async () => {
    await Promise.resolve()
    await invalidateWebAccountSnapshotViews(client)
    return []
  })
  expect(await counter({ readOverlay }).snapshot.read(client)).toBe('1+new')
})
