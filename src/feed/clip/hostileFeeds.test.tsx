// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render } from '@testing-library/react'
import type { ReactNode } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { expect, it, vi } from 'vitest'
import { restoreGuestCredential } from '@/account/guestCredential'
import { GuestClipPage } from '@/feed/guest/GuestClipPage'
import { GuestFeed } from '@/feed/guest/GuestFeed'
import type { GuestClip, GuestRow } from '@/feed/guest/guestFeedState'
import { readVertical } from '@/feed/guest/guestReads'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t } from '@/i18n/translator'
import { setUpLearners } from '@/learning/progress/learner.fixture'
import { buildStep } from '@/learning/session/buildStep'
import { startSession } from '@/learning/session/engine/session.fixture'
import type { FeedEntry } from '@/learning/session/FeedEntry'
import { fetchFeedSelection } from '@/learning/session/sources/fetchFeedSelection'
import { readHorizontalClips } from '@/learning/session/sources/readHorizontalClips'
import type { VideoWaitHandle } from '@/learning/session/videoWait'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { expectToWithstand } from '../../../local-services/hostileInput.ts'
import { LearningFlowScreen } from './LearningFlowScreen'

// The pages are drawn without a router. Vitest throws when a name that this empty mock lacks is
// read, so a page that needs one fails.
vi.mock('expo-router', () => ({}))
vi.mock('@/ui/toasts/statusToasts', () => ({ usePresentNotice: () => undefined }))

const learners = setUpLearners()
/**
 * Only the signal is kept, so nothing here can abort a read.
 */
const { signal } = new AbortController()
const nothing = async () => {}
const drawn = new Set<string>()

/** Throws what the page throws. Drawing is slow, so each content is drawn once. */
function draw(content: unknown, page: ReactNode): void {
  const key = JSON.stringify(content)
  if (drawn.has(key)) return
  // Marked before the render, so a content that throws does so at its first drawing only. The set
  // lasts for the whole file, across its tests.
  drawn.add(key)
  try {
    render(
      <QueryClientProvider client={getSessionQueryClient()}>
        <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
          <FeedLayoutProvider>{page}</FeedLayoutProvider>
        </SafeAreaInsetsContext>
      </QueryClientProvider>,
    )
  } finally {
    // Runs after a throw as well, or a broken page would stay mounted into the next case.
    cleanup()
  }
}

function drawEntry(entry: FeedEntry): void {
  // The step is built inside the attempt, so an error from buildStep is judged just like one from
  // the drawing.
  const { step } = buildStep(entry, 'event')
  const handlers = { onPlaybackEnded: nothing, onPlaybackError: nothing, onConfirmMastery: nothing }
  draw(step, <LearningFlowScreen step={step} spaceId="" {...handlers} />)
}

async function feedOfOneWord() {
  const learner = await learners.signIn()
  const context = { spaceId: learner.space, requested: 'plan', batchLimit: 1 } as const
  // The issued lists are empty at each pull, so every one asks as if the feed had just begun. The
  // first pull happens before a test plans any answer, which gives the tests an unspoiled entry.
  const pull = () =>
    fetchFeedSelection({ ...context, issuedClipIds: [], issuedIdentityIds: [] }, null, signal)
  return { learner, pull, entry: (await pull()).items[0]! }
}

/**
 * The errors that count as a stated refusal. Since the middle branch is anchored at "Error: ", a
 * "TypeError: Invalid …" doesn't pass as one.
 */
const REFUSED_CONTENT = /is not JSON|^Error: (Invalid |Unexpected content)|^LocalizedError/

it('a learner’s feed refuses a hostile page or can show it, and plays on afterwards', async () => {
  const { learner, pull } = await feedOfOneWord()
  await expectToWithstand({
    cases: 100,
    stated: REFUSED_CONTENT,
    async attempt(body) {
      learners.control.plan({ path: '/v1/me/learning-feed/pages', body })
      for (const entry of (await pull()).items) drawEntry(entry)
    },
  })
  // The same learner starts a session after all the cases, which shows that none of them left
  // something behind that stops playback.
  await (await startSession(learner)).playable()
})

it('a word’s further clips are refused or can be shown', async () => {
  const { learner, entry } = await feedOfOneWord()
  await expectToWithstand({
    cases: 60,
    stated: REFUSED_CONTENT,
    async attempt(body) {
      const withdraw = learners.control.plan({ path: '*/feed/horizontal', body })
      // The plan is withdrawn whether the read succeeds or fails, so it can't answer a request of
      // a later case.
      const { clips } = await readHorizontalClips(learner.space, entry, 0, signal).finally(withdraw)
      // Only the clip is replaced in the good entry, so a failure to draw comes from that clip.
      for (const clip of clips) drawEntry({ ...entry, clip })
    },
  })
  await (await startSession(learner)).playable()
})

it.each([
  ['vertical', 30],
  ['horizontal', 80],
])('a guest’s feed refuses a hostile %s read or can show it', async (read, cases) => {
  // One credential serves all the cases: the store hands out this token each time and saves
  // nothing.
  const { token } = await restoreGuestCredential()
  const store = { restore: async () => ({ token }), save: nothing }
  const wait = { stage: nothing, finish: nothing } as unknown as VideoWaitHandle
  const common = { token, wait, feed: new GuestFeed(store), id: 'page', onSignIn: nothing }
  const state = { prepared: true, active: true, visible: true, moving: false }
  await expectToWithstand({
    cases,
    stated: new RegExp(`${t('加载失败，请重试')}$`),
    async attempt(body) {
      // What an earlier case left in the cache could otherwise answer in place of the planned
      // body. Unused plans are dropped for the same reason.
      getSessionQueryClient().clear()
      learners.control.clearPlans()
      learners.control.plan({ path: `/v1/guest/feed/${read}`, body, times: 2 })
      // Both kinds of read are reached from here, as the vertical read also loads clips for its
      // rows.
      const { rows } = await readVertical('en', signal, store)
      // At least one row must have loaded its clips. Its first clip is then lent to every row.
      const loaded = rows.find(({ clips }) => clips)!.clips!
      const page = ({ targetId, writtenForm, reading }: GuestRow, clip: GuestClip) => (
        <GuestClipPage {...common} {...state} {...{ targetId, writtenForm, reading, clip }} />
      )
      // Each row is drawn with one clip, and each clip with one row, rather than all pairs: 3 rows
      // and 4 clips take 7 drawings, not 12. The nulls only shorten the key, and the page still
      // gets the full clip.
      for (const row of rows) draw({ ...row, clips: null }, page(row, loaded[0]!))
      for (const clip of loaded) draw({ ...clip, playback: null }, page(rows[0]!, clip))
      // A row keeps its failure instead of rejecting the whole read, so it is thrown here to be
      // matched with the stated message. Errors that carry a status are passed over.
      const failed = rows.find(({ error }) => error instanceof Error && !('status' in error))
      if (failed) throw failed.error
    },
  })
})

it('a hostile link opens its clip or says that it can’t, and the feed goes on', async () => {
  const feed = await startSession(await learners.signIn())
  const { clipId } = feed.selected().step.clip
  // All three forms name the clip that is already selected, so it must be the selected one whether
  // a spoiled link opens or is refused.
  const links = [clipId, `/clips/${clipId}`, `pelto-mvp://clips/${clipId}?from=a-friend#now`]
  let turn = 0
  await expectToWithstand({
    cases: 150,
    stated: /(Invalid|Unsupported) Clip link\.|Invalid URL|public id /,
    async attempt(spoil) {
      // Turns 0, 1, 2, 3 take links 0, 1, 2, 0, so the forms are spoiled in rotation.
      await feed.session.openFeed(spoil(links[turn++ % links.length]!))
      const { transitionError } = feed.state()
      // The error is read before the retry, which may clear it, and thrown only after the checks,
      // so that these hold for refused links too.
      if (transitionError) feed.session.retry()
      expect(feed.state().feedOpening).toBe(false)
      expect(feed.selected().step.clip.clipId).toBe(clipId)
      if (transitionError) throw transitionError
    },
  })
  await feed.playable()
})
