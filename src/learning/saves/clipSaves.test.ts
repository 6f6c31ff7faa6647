/*
 * Runs saving, listing and reporting of clips against a local server and a real replica, with a
 * new account for each test. Rows put straight on the server stand for another device, and planned
 * responses delay, refuse or record requests. What the app shows, what the replica holds and what
 * the server has are checked apart, often by polling, since sync runs in the background.
 */
import { onlineManager } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { clipReportAction } from '@/lib/actions/reportActions'
import { asUuid, publicClip } from '@/lib/ids/publicIds'
import { stableUuid } from '@/lib/ids/stableUuid'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { setAccountSyncActive } from '@/lib/account-sync/accountSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { clipReportCommand } from '../reports/clipReportCommand'
import { persistClipQualityReport } from '../reports/persistClipQualityReport'
import { readClipSaved, refreshClipSaves, setClipSaved } from './clipSaves'
import { clipSavesKey } from './clipSavesSnapshot'
import { listSavedClipsFromSync } from './listSavedClipsFromSync'
import { readySpace } from './savedSources'

const application = setUpApplication()
const [first, second] = loadContent().clips
const clip = first!.id
let account: TestAccount
let space: string
/**
 * Does nothing until a sign-in replaces it, so the cleanup can call it even when the setup failed
 * early.
 */
let signOut = () => {}

beforeEach(async () => {
  account = await application.control.createAccount()
  space = asUuid('spc_', account.spaceId!)!
  signOut = application.signIn(account)
  await readySpace(space)
  await setAccountSyncActive(true)
})
afterEach(async () => {
  // The online state is shared by the whole module, so a test that goes offline would otherwise
  // leave the next one offline.
  onlineManager.setOnline(true)
  await setAccountSyncActive(false)
  signOut()
})

const onServer = (table: 'clip_saves' | 'clip_quality_reports') =>
  application.control.rows.list(account.accountId, table)
const rows = (sql: string) => powerSyncDatabase.getAll<Record<string, unknown>>(sql)

/**
 * `minute` sets the order in the list. Values above 59 roll over: 100 becomes 01:40 on the same
 * day.
 */
function saveElsewhere(clipId: string, minute = 0) {
  application.control.rows.put(account.accountId, 'clip_saves', {
    id: stableUuid(`elsewhere:${clipId}`),
    user_id: account.accountId,
    space_id: space,
    clip_id: clipId,
    saved_at: new Date(Date.UTC(2025, 0, 1, 0, minute)).toISOString(),
  })
}

/**
 * The refresh may return what the device knows while the request still runs, so this also waits
 * for the fetch itself and passes its error on.
 */
async function loadServerList() {
  await refreshClipSaves(space)
  const query = getSessionQueryClient()
    .getQueryCache()
    .find({ queryKey: clipSavesKey(space) })
  await query?.promise
  if (query?.state.error) throw query.state.error // a fetch that has ended leaves no promise
}

it('shows a save before the server has it, writes it once, and uploads it', async () => {
  const upload = Promise.withResolvers<void>()
  // Holds the upload back until the promise resolves, which leaves time to look at the state
  // before the server has the save.
  application.control.plan({ path: '/v1/state/*', after: upload.promise })
  await loadServerList()
  // The public and the plain id name the same clip. The second call finds the first save in the
  // held list and sends no command, hence the single journal entry below.
  for (const id of [publicClip(clip), clip]) expect(await setClipSaved(space, id, true)).toBe(true)
  expect([await readClipSaved(space, clip), onServer('clip_saves')]).toEqual([true, []])
  expect(await rows('SELECT operation FROM local_state_commands')).toEqual([
    { operation: 'clip.favorite' },
  ])

  upload.resolve()
  await expect.poll(() => onServer('clip_saves')).toMatchObject([{ clip_id: clip }])
  // Confirmed, but later than the list was read.
  await expect
    .poll(() => rows('SELECT id FROM local_state_commands WHERE confirmed_at IS NULL'))
    .toEqual([])
  // The held list was read before the save, so the save must not vanish once its command is
  // confirmed.
  expect(await readClipSaved(space, clip)).toBe(true)
})

it('forgets a save that the server refuses for good', async () => {
  await loadServerList()
  application.control.plan({ path: '/v1/state/*', status: 403 })
  await setClipSaved(space, clip, true)
  await expect.poll(() => readClipSaved(space, clip)).toBe(false)
})

it('takes back a save that only the server knows of, even before its list was read', async () => {
  saveElsewhere(clip)
  // The row has to arrive first; deleting it earlier would let sync put it back.
  await expect.poll(() => rows('SELECT id FROM clip_saves')).toHaveLength(1)
  // Behind the sync engine's back: as if the row had never arrived.
  await powerSyncDatabase.execute('DELETE FROM ps_data__clip_saves')
  // No list was loaded in this test, so the removal has to fetch it to learn the row's id. The
  // command then inserts that row and deletes it, which gives the upload something to send.
  expect(await setClipSaved(space, clip, false)).toBe(false)
  expect(await readClipSaved(space, clip)).toBe(false)
  await expect.poll(() => onServer('clip_saves')).toEqual([])
})

it('answers from the replica without a network', async () => {
  saveElsewhere(clip)
  await expect.poll(() => rows('SELECT id FROM clip_saves')).toHaveLength(1)
  onlineManager.setOnline(false)
  await setClipSaved(space, second!.id, true)
  // The save made just now comes before the one dated 2025.
  expect((await refreshClipSaves(space)).map(({ clipId }) => clipId)).toEqual([second!.id, clip])
})

it('asks with the entity tag once the list is old, and takes a 304 only with a tag', async () => {
  const tags: unknown[] = []
  application.control.plan({ path: '*/clip-saves', status: 304 })
  // Records the tag of each list request and returns undefined, so no response is planned here.
  application.control.plan(({ path, incoming }) => {
    if (path.endsWith('/clip-saves')) tags.push(incoming.headers['if-none-match'])
    return undefined
  })
  await expect(loadServerList()).rejects.toThrow(
    'Favorites returned 304 without a cached snapshot.',
  )

  saveElsewhere(clip)
  await loadServerList()
  await loadServerList()
  // Of the two loads, the first had no list and so no tag; the second found the list still fresh
  // and sent nothing.
  expect(tags).toEqual([undefined])
  // Moves the date alone, as fake timers are not switched on. Polling goes on in real time.
  vi.setSystemTime(Date.now() + 30_000)
  onTestFinished(() => void vi.useRealTimers())
  await loadServerList()
  expect(tags).toEqual([undefined, expect.any(String)])
  expect(await readClipSaved(space, clip)).toBe(true)
})

it('lists 40 to a page, newest first, and never a clip that was reported', async () => {
  saveElsewhere(clip, 100)
  saveElsewhere(second!.id, 99)
  // With the two real clips this makes 41 saves, one more than a page. Minutes 0 to 38 put these
  // behind the real clips.
  for (let index = 0; index < 39; index++) saveElsewhere(stableUuid(`gone:${index}`), index)
  await loadServerList()
  const page = await listSavedClipsFromSync(space)
  expect([page?.items.length, page?.nextOffset]).toEqual([40, 40])
  expect(page?.items[0]).toMatchObject({
    clipId: publicClip(clip),
    targetText: first!.text,
    supportLanguage: 'en',
    durationMs: first!.media.durationMs,
    posterUrl: expect.stringContaining(`/v1/media/${first!.poster.digest}`),
  })
  // The third entry has an id that the content lacks, so it is listed with a placeholder text and
  // a duration of 1.
  expect(page?.items[2]).toMatchObject({ targetText: '视频暂不可用', durationMs: 1 })

  // 200 characters are the longest note taken; 201 are refused before anything is queued.
  expect(await persistClipQualityReport(space, clip, 'other', 'x'.repeat(201))).toBe(false)
  expect(await persistClipQualityReport(space, clip, 'other', 'x'.repeat(200))).toBe(true)
  expect(await rows('SELECT clip_id FROM cache_space_clip_materials')).not.toContainEqual({
    clip_id: clip,
  })
  // Observing starts at once, and what it returns is run as cleanup when the test ends.
  onTestFinished(clipReportAction.observe(account.userId))
  await expect.poll(() => rows('SELECT id FROM clip_quality_reports')).toHaveLength(1)
  const after = await listSavedClipsFromSync(space)
  // Without the reported clip 40 saves remain. They fill one page exactly, so there is no next
  // offset.
  expect([after?.items[0]?.targetText, after?.nextOffset]).toEqual([second!.text, undefined])
})

it('takes a report as made when only forgetting the cached clip fails', async () => {
  saveElsewhere(clip, 1)
  await loadServerList()
  // Listing fills the cache table; without a row in it the trigger would never fire.
  await listSavedClipsFromSync(space)
  await powerSyncDatabase.execute(
    `CREATE TRIGGER disk_full BEFORE DELETE ON ps_data_local__cache_space_clip_materials
     BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  )
  expect(await persistClipQualityReport(space, clip, 'other')).toBe(true)
  // The row is still there, which proves that the deletion did fail and was not just skipped.
  expect(await rows('SELECT clip_id FROM cache_space_clip_materials')).toEqual([{ clip_id: clip }])
})

it('keeps one row a clip for the reports that a journal holds', async () => {
  const report = { spaceId: space, clipId: clip, reportedAt: new Date().toISOString() }
  await clipReportCommand({ ...report, id: stableUuid('one'), reason: 'other', note: 'Dark' })
  await clipReportCommand({ ...report, id: stableUuid('two'), reason: 'picture' })
  // The second report changes the first one's row: the id stays, the reason is replaced and the
  // note is cleared.
  expect(await rows('SELECT id, reason, note FROM clip_quality_reports')).toEqual([
    { id: stableUuid('one'), reason: 'picture', note: null },
  ])
  // The first case fails on its id, the second on a note given with a reason other than 'other'.
  for (const wrong of [{ id: 'none' }, { id: stableUuid('three'), note: 'Dark' }]) {
    expect(() => clipReportCommand.prepare({ ...report, reason: 'subtitle', ...wrong })).toThrow(
      'Invalid quality report.',
    )
  }
})
