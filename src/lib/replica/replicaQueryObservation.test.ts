/*
 * Runs the query observation against an opened replica and checks when a cached query is read
 * again after a table has changed. One account stays open for all tests, while each test gets its
 * own observation and leaves an empty query cache behind. The rows stay in the database from test
 * to test, so `rows` keeps the running total and expectations are measured against it. An insert
 * into `local_device_values` that isn't counted there would upset the tests after it.
 */
import { QueryObserver } from '@tanstack/react-query'
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { InteractionScope, WorkOwner } from '@/lib/work/workScheduler'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { replicaQuery, replicaRead } from '@/lib/query/reads'
import { observeReplicaQueries } from './replicaQueryObservation'

let signOut: () => void
let stop: () => void
let rows = 0
const addRow = async () => {
  rows += 1
  await powerSyncDatabase.execute('INSERT INTO local_device_values (id) VALUES (?)', [
    `row ${rows}`,
  ])
}
const countRows = async () => {
  const count = 'SELECT count(*) AS count FROM local_device_values'
  return (await powerSyncDatabase.get<{ count: number }>(count)).count
}

beforeAll(async () => {
  signOut = bindAccessTokenProvider(() => null, 'anna', 'session', null)
  await initializeUserData()
})
afterAll(() => signOut())
// Vitest would take a function returned from this hook as a cleanup to run, so `void` drops the
// value of the assignment.
beforeEach(() => void (stop = observeReplicaQueries(getSessionQueryClient())))
afterEach(() => {
  stop()
  getSessionQueryClient().clear()
})

/**
 * The source is wrapped in a spy, so a test can count the reads or slip in a single answer. The
 * observer reads nothing until `subscribe` is called.
 */
const watchRows = (source: () => Promise<number> = countRows) => {
  const client = getSessionQueryClient()
  const fetch = vi.fn(source)
  const options = replicaQuery(['rows'], ['local_device_values'], fetch)
  const observer = new QueryObserver(client, options)
  return { client, fetch, options, observer, subscribe: () => observer.subscribe(() => {}) }
}
/** Until every change so far has been told: they come in order, and to the latest listener last. */
async function changesHeard(): Promise<void> {
  const heard = Promise.withResolvers<void>()
  const stop = powerSyncDatabase.onChange(
    { onChange: () => heard.resolve() },
    { tables: ['vocabulary_saves'], throttleMs: 0 },
  )
  // No query made by `watchRows` names this table, so the extra insert doesn't add a renewal to
  // the ones being counted.
  await powerSyncDatabase.execute("INSERT INTO vocabulary_saves (id) VALUES ('last')")
  await heard.promise
  stop()
}
/** Long enough for a change to have arrived, and for its job to have run. */
const settle = () => new Promise((resolve) => setTimeout(resolve, 100))

it('renews a query on the screen once for a burst of changes', async () => {
  const { fetch, observer, subscribe } = watchRows()
  const leave = subscribe()
  await expect.poll(() => observer.getCurrentResult().data).toBe(rows)
  // Other work comes first, so all ten changes fall into one job.
  const others = Promise.withResolvers<void>()
  new WorkOwner().defer('others', () => others.promise, 'refresh')
  for (let count = 0; count < 10; count += 1) await addRow()
  await changesHeard()
  others.resolve()
  await expect.poll(() => observer.getCurrentResult().data).toBe(rows)
  // One call for the first load and one for the renewal that covers all ten inserts.
  expect(fetch).toHaveBeenCalledTimes(2)
  leave()
})

it('renews a query while another one waits for a slow server', async () => {
  const { observer, subscribe } = watchRows()
  const client = getSessionQueryClient()
  // The first load takes the 0 and the renewal takes the promise that never settles. An empty list
  // therefore shows that the slow renewal has begun.
  const answers = [async () => 0, () => new Promise<number>(() => {})]
  const slow = new QueryObserver(
    client,
    replicaQuery(['slow'], ['account_settings'], () => answers.shift()!()),
  )
  const leave = [subscribe(), slow.subscribe(() => {})]
  await expect.poll(() => slow.getCurrentResult().data).toBe(0)
  await powerSyncDatabase.execute("INSERT INTO account_settings (id) VALUES ('slow')")
  await expect.poll(() => answers).toEqual([])
  await powerSyncDatabase.execute("INSERT INTO local_device_values (id) VALUES ('during')")
  // The insert above bypasses `addRow`, so the shared count is raised by hand.
  rows += 1
  // The slow fetch never ends, so this row shows up only because a round stops waiting after 250
  // ms and the loop goes on to the next one.
  await expect.poll(() => observer.getCurrentResult().data).toBe(rows)
  leave.forEach((each) => each())
})

it('leaves a query that nobody sees until somebody does', async () => {
  const { client, fetch, options, observer, subscribe } = watchRows()
  await client.query(options)
  await addRow()
  await settle()
  // The change has only marked the query as outdated: `renewQuery` passes over a query without an
  // active observer. Subscribing is what reads it again.
  expect(fetch).toHaveBeenCalledTimes(1)
  const leave = subscribe()
  await expect.poll(() => observer.getCurrentResult().data).toBe(rows)
  leave()
})

it('minds only the tables that a query names', async () => {
  const { fetch, observer, subscribe } = watchRows()
  const leave = subscribe()
  await expect.poll(() => observer.getCurrentResult().isSuccess).toBe(true)
  await powerSyncDatabase.execute("INSERT INTO account_settings (id) VALUES ('a')")
  await settle()
  expect(fetch).toHaveBeenCalledTimes(1)
  leave()
})

it('follows the upload queue, which changes alone when an upload is confirmed', async () => {
  // The table is a synced one, so this insert also leaves an entry in the upload queue.
  await powerSyncDatabase.execute("INSERT INTO personal_wordbooks (id) VALUES ('queued')")
  const source = async () => (await powerSyncDatabase.getUploadQueueStats()).count
  const client = getSessionQueryClient()
  const observer = new QueryObserver(client, replicaQuery(['queue'], ['ps_crud'], source))
  const leave = observer.subscribe(() => {})
  await expect.poll(() => observer.getCurrentResult().data).toBeGreaterThan(0)
  // SQLite can empty a table at one stroke when a DELETE has no WHERE clause, and then calls no
  // update hook; the condition makes it go row by row.
  await powerSyncDatabase.execute('DELETE FROM ps_crud WHERE id > 0')
  await expect.poll(() => observer.getCurrentResult().data).toBe(0)
  leave()
})

it('lets a first answer through to whoever waits for it, and renews it', async () => {
  const first = Promise.withResolvers<number>()
  const { client, options, observer, fetch, subscribe } = watchRows()
  fetch.mockReturnValueOnce(first.promise)
  const leave = subscribe()
  // Joins the load that the observer has already started, so the one mocked answer serves both.
  const waiting = client.query(options)
  await addRow()
  await settle()
  // The change arrived while the query had no data, so the load was left running. The waiting
  // caller gets -1, which no count can be, and the renewal then replaces it.
  first.resolve(-1)
  await expect(waiting).resolves.toBe(-1)
  await expect.poll(() => observer.getCurrentResult().data).toBe(rows)
  leave()
})

it('forgets an answer that was read before the change, also while renewing is held back', async () => {
  const { observer, fetch, subscribe } = watchRows()
  const leave = subscribe()
  await expect.poll(() => observer.getCurrentResult().data).toBe(rows)
  const swiping = new InteractionScope()
  swiping.begin('swipe')
  await addRow()
  await settle()
  const slow = Promise.withResolvers<number>()
  fetch.mockReturnValueOnce(slow.promise)
  void observer.refetch()
  await addRow()
  await settle()
  // The second change has cancelled this fetch, because the query already had data to go back to.
  // The -1 must not land, and the count appears once the swipe is over.
  slow.resolve(-1)
  swiping.dispose()
  await expect.poll(() => observer.getCurrentResult().data).toBe(rows)
  leave()
})

it('hears nothing more once it is stopped', async () => {
  const { fetch, observer, subscribe } = watchRows()
  const leave = subscribe()
  await expect.poll(() => observer.getCurrentResult().isSuccess).toBe(true)
  // `afterEach` calls this a second time, so the returned function has to bear being called twice.
  stop()
  await addRow()
  await settle()
  expect(fetch).toHaveBeenCalledTimes(1)
  leave()
})

it('gives a write to whoever asks for current data after it, while a first load is running', async () => {
  const counted = Promise.withResolvers<void>()
  const slow = Promise.withResolvers<void>()
  const read = replicaRead(['slow'], ['local_device_values'], async () => {
    // Counted before the load is held up, so the first answer is sure to lack the row added below.
    const count = await countRows()
    counted.resolve()
    return slow.promise.then(() => count)
  })
  const first = read.get()
  await counted.promise
  await addRow()
  const later = [read.refresh(), read.get({ freshness: 'source-current' })]
  slow.resolve()
  // With 3 rows beforehand this is 3, 4, 4: the first caller keeps the count it started with, and
  // the two later ones must not be handed that running load.
  expect(await Promise.all([first, ...later])).toEqual([rows - 1, rows, rows])
})

it('reads again for whoever asked for current data when a change cancels the read', async () => {
  // The second read adds a row itself and then never settles, so its own change is what overtakes
  // it. `refresh` can only finish if that read is given up and the third one is started.
  const reads = [countRows, () => addRow().then(() => new Promise<number>(() => {})), countRows]
  const read = replicaRead(['overtaken'], ['local_device_values'], () => reads.shift()!())
  await read.get()
  expect(await read.refresh()).toBe(rows)
})
