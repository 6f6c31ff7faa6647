/*
 * Runs feed openings by link, clip id or word through real sessions with a controllable server.
 * The cases cover pages that the feed already has, clips that must be fetched, and openings that
 * are replaced, fail or are given up. Shared through them are two states of an opening:
 * `feedOpening`, which stays true while a failed one awaits a decision, and `transitionError`,
 * which holds its reason. Some tests start the feed first, others open something in a session that
 * hasn't started.
 */
import { onlineManager } from '@tanstack/react-query'
import { afterEach, expect, it } from 'vitest'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { pendingLearningEvents } from '@/learning/progress/learningEvents'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { publicClip } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { EMPTY_FEED_ENTRY_ID, LearningStream } from '../LearningStream'
import { openSession, startSession } from './session.fixture'

const learners = setUpLearners()
// The online state belongs to the whole module, so a test that goes offline would otherwise leave
// the next ones without a connection.
afterEach(() => onlineManager.setOnline(true))
type Feed = Awaited<ReturnType<typeof startSession>>
const lastClip = () => publicClip(loadContent().clips.at(-1)!.id)

it('opens a link before any start, and goes on with the feed below it', async () => {
  const feed = openSession(await learners.signIn())
  await feed.session.openFeed(`pelto-mvp://clips/${lastClip()}`)
  await feed.playable()
  expect(feed.selected().material.clipId).toBe(lastClip())
  // The rest of the feed arrives after the opened clip is playable, so its words have to be waited
  // for.
  await eventually(() => expect(feed.words().length).toBeGreaterThan(1))
})

it('selects a page that the feed has, without reviewing the one that it leaves', async () => {
  const feed = await startSession(await learners.signIn())
  const watched = await feed.watch()
  const { step, material } = feed.page(feed.session.getClipGroups()[2]!.id)
  // The two ids differ only in their prefix, so the word's identity can be had from the page's
  // target.
  const identityId = step.target.targetId.replace('tgt_', 'idn_')
  await feed.session.openFeed({ identityId, clipId: material.clipId })
  expect(feed.selected().step.stepId).toBe(step.stepId)
  // The page was watched before the jump, so an ordinary departure could have reviewed it. An
  // opening must not count as one.
  expect(feed.page(watched).reviewStatus).toBe('unreviewed')
})

it('records nothing for a word that the learner does not study', async () => {
  const learner = await learners.signIn({ wordbooks: [] })
  const feed = openSession(learner)
  await feed.session.openFeed(lastClip())
  await feed.watch()
  feed.session.settleCurrentPage()
  // A read-only page counts as committed from the learner's side although no learning event is
  // stored for it, which the next check confirms.
  expect(feed.selected()).toMatchObject({ readOnly: true, reviewStatus: 'committed' })
  expect(await pendingLearningEvents(learner.space)).toEqual([])
})

it('knows which words are studied in a feed that began with the page on the device', async () => {
  const learner = await learners.signIn()
  const { session } = await startSession(learner)
  session.dispose()
  // The first page is written to the device in the background. Without this wait the second start
  // could find nothing there.
  await eventually(async () => {
    const rows = await (await getDeviceDatabase()).getAll('SELECT id FROM local_device_values')
    expect(JSON.stringify(rows)).toContain(`learning-feed-first:${learner.space}`)
  })
  // Cached queries would answer the second start from memory and hide whether the page on the
  // device is enough.
  getSessionQueryClient().clear()
  const feed = await startSession(learner)
  await feed.session.openFeed({ identityId: loadContent().books[0]!.wordIds.at(-1)! })
  // An index above 0 shows that the word was opened beyond the first page, where the study state
  // has to come from somewhere other than the stored page.
  expect(feed.state().viewIndex).toBeGreaterThan(0)
  expect(feed.selected().readOnly).toBe(false)
})

it('lets only the last of two openings through', async () => {
  const feed = await startSession(await learners.signIn())
  // The first link can't be read and would leave an error. Since the second opening replaces it,
  // neither that error nor its open state may remain.
  await Promise.all([feed.session.openFeed('no link'), feed.session.openFeed(lastClip())])
  expect(feed.state()).toMatchObject({ feedOpening: false, transitionError: undefined })
})

it('gives the feed back after a link that cannot be read', async () => {
  const feed = await startSession(await learners.signIn())
  const { stepId } = feed.selected().step
  await feed.session.openFeed('https://example.com/clips/1')
  // The opening has already ended in an error here, yet `feedOpening` stays true until the learner
  // retries or gives up.
  expect(feed.state()).toMatchObject({
    feedOpening: true,
    transitionError: { message: 'Unsupported Clip link.' },
  })
  // Trying an unreadable link again can't help, so this retry returns to the feed and the page
  // selected before.
  feed.session.retry()
  expect(feed.state()).toMatchObject({ feedOpening: false, transitionError: undefined })
  await feed.playable()
  expect(feed.selected().step.stepId).toBe(stepId)
})

it('starts the feed after such a link when it was the first thing to be opened', async () => {
  const feed = openSession(await learners.signIn())
  await feed.session.openFeed('no link')
  feed.session.retry()
  // Checked directly after the retry, without a wait: with no feed to return to, the session has
  // to begin one at once.
  expect(feed.session.getSnapshot().status).toBe('starting')
  await feed.playable()
})

it.each([
  { by: 'a retry', again: ({ session }: Feed) => session.retry() },
  { by: 'a connection that is back', again: ({ session }: Feed) => session.recoverNetwork() },
])('opens by $by what the server failed', async ({ again }) => {
  const feed = await startSession(await learners.signIn())
  // So many failures are planned that repeated requests within one opening fail as well. Only
  // `restore` lets the next attempt through.
  const restore = learners.control.plan({ path: '*/feed/horizontal', status: 503, times: 100 })
  await feed.session.openFeed(lastClip())
  expect(feed.state().transitionError).toBeDefined()
  // Compared by identity: the recovery gets the very error that the page shows.
  expect(feed.session.readRecoveryFailure()).toBe(feed.state().transitionError)
  restore()
  again(feed)
  await eventually(() => expect(feed.state().feedOpening).toBe(false))
  expect(feed.selected().material.clipId).toBe(lastClip())
})

it('opens a clip that the feed has without a connection', async () => {
  const feed = await startSession(await learners.signIn())
  const { stepId, clip } = feed.page(feed.session.getClipGroups()[2]!.id).step
  // The connection goes only after the target was picked from the loaded feed, so the opening
  // succeeds only if it selects that page without a fetch.
  onlineManager.setOnline(false)
  await feed.session.openFeed(clip.clipId)
  expect(feed.selected().step.stepId).toBe(stepId)
})

it('gives the feed back when the learner gives up an opening', async () => {
  const feed = await startSession(await learners.signIn())
  const { stepId } = feed.selected().step
  learners.control.plan({ path: '*/feed/horizontal', status: 503, times: 100 })
  await feed.session.openFeed(lastClip())
  // The server is still failing at this point, so the feed must come back from what the session
  // holds, without another request succeeding.
  feed.session.giveUpOpening()
  expect(feed.state()).toMatchObject({ feedOpening: false, transitionError: undefined })
  expect(feed.selected().step.stepId).toBe(stepId)
})

it('selects another page when the clip is reported while it opens', async () => {
  const feed = await startSession(await learners.signIn())
  // The report is repeated at each change of the session, so it also falls within the opening,
  // before that has settled.
  feed.session.subscribe(() => feed.session.omitReportedClip(lastClip()))
  await feed.session.openFeed(lastClip())
  expect(feed.selected()).toBeDefined()
  // Some page is still selected, and the message says why the requested clip isn't the one shown.
  expect(feed.state().feedEmpty).toBeDefined()
})

it('says on a page of its own that a clip is not there, until the learner moves on', async () => {
  const feed = await startSession(await learners.signIn())
  const stream = new LearningStream(feed.session)
  // Unless it is connected, the stream would keep the snapshot from its construction and miss the
  // opening.
  stream.connect()
  const [first] = stream.getSnapshot().groups
  await feed.session.openFeed(`clp_${'0'.repeat(32)}`)
  const { selectedId, groups, emptyMessage } = stream.getSnapshot()
  // The message's row stands before the row that was current, which here is the first, so that one
  // moves from position 0 to 1.
  expect([selectedId, groups[0]!.id, groups[1]!.id]).toEqual([
    EMPTY_FEED_ENTRY_ID,
    EMPTY_FEED_ENTRY_ID,
    first!.id,
  ])
  expect(emptyMessage).toBeDefined()
  stream.selectGroup(first!.id)
  // Moving to a real row clears the message, and with it the extra row's hold on the selection.
  expect(stream.getSnapshot()).toMatchObject({ selectedId: first!.id, emptyMessage: undefined })
})
