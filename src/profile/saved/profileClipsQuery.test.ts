/*
 * Runs the query for saved clips as a signed-in learner, with clips taken from the local content.
 * The cases cover how often materials are requested when posters stay missing, what becomes of
 * broken rows in the list of saves, and how the token for a poster is handed over. Expectations
 * that need time to come true are wrapped in eventually.
 */
import { QueryObserver } from '@tanstack/react-query'
import { afterEach, expect, it, vi } from 'vitest'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { setClipSaved } from '@/learning/saves/clipSaves'
import type { ContentTablesResponse } from '@/learning/content/ContentTablesResponse'
import { parseJson } from '@/lib/ids/publicIds'
import { asRecord } from '@/lib/valueChecks'
import { contentApi } from '@/lib/app-api/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { observeReplicaQueries } from '@/lib/replica/replicaQueryObservation'
import { profileClipsQuery } from './profileClipsQuery'

const learners = setUpLearners()
// The spy sits on the shared contentApi and would otherwise reach into the next case.
afterEach(() => void vi.restoreAllMocks())

it('asks twice at most for what the server has not got of a clip', async () => {
  const { space, atEnd } = await learners.signIn()
  for (const { id } of loadContent().clips.slice(0, 2)) await setClipSaved(space, id, true)
  // Kept from before the spy is set, because calling contentApi.materials inside the mock would
  // call the mock again without end.
  const fetchMaterials = contentApi.materials
  const requests = vi.spyOn(contentApi, 'materials').mockImplementation(async (...asked) => {
    const answer = (await fetchMaterials(...asked)) as ContentTablesResponse
    // Each row arrives with its material but without the poster, so the gap is still there after
    // every answer.
    const rows = answer.tables.cache_space_clip_materials?.map((row) => ({
      ...row,
      material: { ...asRecord(parseJson(row.material)), poster: undefined },
    }))
    return { ...answer, tables: { ...answer.tables, cache_space_clip_materials: rows } }
  })
  const client = getSessionQueryClient()
  // An observer fetches only while it has a subscriber, which is why an empty listener is attached
  // below.
  const list = new QueryObserver(client, profileClipsQuery(space))
  atEnd(observeReplicaQueries(client))
  atEnd(list.subscribe(() => {}))
  await eventually(() => expect(list.getCurrentResult().data).toHaveLength(2))
  // Two listed clips don't prove that the requests have ended. A repeating one would show only
  // with time, so the count is taken a second later.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  expect(requests.mock.calls.length).toBeLessThanOrEqual(2)
})

it('lists the clips beside one with an unreadable time, and lets that one be removed', async () => {
  const { space } = await learners.signIn()
  const [first, second] = loadContent().clips
  const save = (clipId: string, savedAt: unknown) => ({
    id: clipId,
    spaceId: space,
    clipId,
    savedAt,
  })
  const newYear = new Date(2025, 0, 1).toISOString() // the day is shown as it is here
  // Of the four entries two are expected back: null and the unknown clip 'x' drop out. The clip
  // saved 'once' comes last with an empty detail, although it is first here.
  const items = [save(first!.id, 'once'), null, save('x', ''), save(second!.id, newYear)]
  // The same answer is given without limit, because the reads below are repeated until they match.
  learners.control.plan({ path: '*/clip-saves', status: 200, json: { items }, times: Infinity })
  const read = () => profileClipsQuery(space).queryFn({ signal: new AbortController().signal })
  const titles = async () => (await read()).map(({ title, detail }) => [title, detail])
  await eventually(async () =>
    expect(await titles()).toEqual([
      [second!.text, '2025/1/1'],
      [first!.text, ''],
    ]),
  )
  // The planned answer isn't changed and still names this clip, so the removal has to show in
  // spite of it.
  await setClipSaved(space, first!.id, false)
  await eventually(async () => expect(await titles()).toHaveLength(1))
})

it('lists a saved clip with the token for its poster in a header, not in the address', async () => {
  const { space } = await learners.signIn()
  const read = () => profileClipsQuery(space).queryFn({ signal: new AbortController().signal })
  // Before anything is saved the read resolves to an empty list and doesn't fail.
  expect(await read()).toEqual([])

  const clip = loadContent().clips[0]!
  await setClipSaved(space, clip.id, true)
  // The pattern ends right after the 64 hex digits, so an address with a query behind them
  // wouldn't match. The header must carry a token of three parts joined by dots.
  expect(await read()).toMatchObject([
    {
      title: clip.text,
      posterUrl: expect.stringMatching(/\/v1\/media\/[0-9a-f]{64}$/),
      posterHeaders: { Authorization: expect.stringMatching(/^Bearer [\w-]+\.[\w-]+\.[\w-]+$/) },
    },
  ])
})
