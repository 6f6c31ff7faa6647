import { expect, it } from 'vitest'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { asUuid } from '@/lib/ids/publicIds'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { fetchFeedSelection } from './fetchFeedSelection'
import { readHorizontalClips } from './readHorizontalClips'

const learners = setUpLearners()
const { signal } = new AbortController()
const ROWS = '/feed/horizontal'

async function firstWord() {
  const learner = await learners.signIn()
  const context = {
    spaceId: learner.space,
    requested: 'plan',
    issuedClipIds: [],
    issuedIdentityIds: [],
  } as const
  const entry = (await fetchFeedSelection(context, null, signal)).items[0]!
  const read = async () => {
    const { clips, cursor } = await readHorizontalClips(learner.space, entry, undefined, signal)
    return { ids: clips.map(({ clipId }) => clipId), cursor }
  }
  return { learner, entry, read }
}

it("keeps a word's first page without its own clip, for as long as the cache has the clips", async () => {
  const { learner, entry, read } = await firstWord()
  const page = await read()
  expect(page.ids).not.toEqual([])
  expect(page.ids).not.toContain(entry.clip.clipId)
  const asked = learner.requests(ROWS)
  expect([await read(), learner.requests(ROWS)]).toEqual([page, asked])

  await powerSyncDatabase.execute('DELETE FROM cache_space_clip_materials')
  expect(await read()).toEqual(page)
  await eventually(() => expect(learner.requests(ROWS)).toBeGreaterThan(asked))
})

it("doesn't follow a cursor that stands still", async () => {
  const { learner, entry, read } = await firstWord()
  const identityId = asUuid('idn_', entry.identity.identityId)
  const targets = [{ identityId, clipIds: [], cursor: 0, hasMore: true }]
  const json = { targets, supportLanguage: 'en', tables: {} }
  learners.control.plan({ path: `*${ROWS}`, status: 200, json, times: 5 })
  expect([await read(), learner.requests(ROWS)]).toEqual([{ ids: [], cursor: null }, 1])
})
