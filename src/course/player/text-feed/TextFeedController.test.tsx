// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { publicIdentity, publicSpace } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { initializeUserData } from '@/lib/replica/userData'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { mountedWebViews } from '@/platform/web-view/index.node'
import { setUpApplication } from '../../../../local-services/application.ts'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import type { TextFeedCard } from './textFeedCard'
import { TextFeedController } from './TextFeedController'

/**
 * The tests run against the local services with a real account, so word data comes through the
 * application's own loading; only the web page is played by hand.
 */
const application = setUpApplication()
const cat = loadContent().words.find(({ word }) => word === '猫')!
const words = [
  { identityId: publicIdentity(cat.id), writtenForm: '猫', reading: 'ねこ' },
  { identityId: `idn_${'0'.repeat(32)}`, writtenForm: '謎', reading: 'なぞ' },
]
let spaceId: string

beforeAll(async () => {
  const account = await application.control.createAccount()
  application.signIn(account)
  await initializeUserData()
  spaceId = publicSpace(account.spaceId!)
})
// Put here so that a failed test leaves neither a mounted view nor fake timers to the next one.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * Renders the controller and returns what it tells the outside, with `post` to speak as its page.
 * `reveal` rerenders the same tree, so the controller keeps its state when it becomes visible.
 */
function shown(visible = true) {
  const told = { onExit: vi.fn(), onVisualReady: vi.fn() }
  const feed = (isVisible: boolean) => (
    <QueryClientProvider client={getSessionQueryClient()}>
      <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
        <TextFeedController spaceId={spaceId} words={words} visible={isVisible} {...told} />
      </SafeAreaInsetsContext>
    </QueryClientProvider>
  )
  const { rerender } = render(feed(visible))
  const cards: TextFeedCard[] = []
  const viewed: unknown[] = []
  // Adding the observer returns its removal, which runs when the test ends.
  onTestFinished(
    addProductObserver(
      ({ name, properties }) => name === 'text_card_viewed' && viewed.push(properties.card_index),
    ),
  )
  const post = (type: string, position?: number) => {
    // Looked up for every message, because a retry mounts a new web view. The receiver is set
    // before the message is delivered, since a card may be sent in answer to it.
    const [view] = mountedWebViews()
    view!.window.miveloCourseReceive = ({ card }: { card: TextFeedCard }) => cards.push(card)
    act(() => view!.props.onMessage(JSON.stringify({ version: 1, type, position })))
  }
  return { ...told, cards, viewed, post, reveal: () => rerender(feed(true)) }
}

it('leads through its cards, counts each once, and leaves after the last', async () => {
  const { post, cards, viewed, onExit, onVisualReady } = shown()
  // Before `ready` the page has been given no card, so this paint must not count.
  post('painted', 0)
  expect([cards, onVisualReady.mock.calls]).toEqual([[], []])
  post('ready')
  // The meaning is not among `words`, so the card has to be awaited until it has loaded.
  await expect
    .poll(() => cards.at(-1))
    .toMatchObject({ word: '猫', meaning: 'cat', position: 0, total: 2 })
  // The second `painted` adds no view. The first `next` leads to card 1; the second still names
  // card 0 and is ignored, or the feed would have ended here.
  for (const type of ['painted', 'painted', 'next', 'next']) post(type, 0)
  expect(cards.at(-1)).toMatchObject({ word: '謎', reading: 'なぞ', position: 1 })
  // Only the first card has been viewed, reported as 1 although its position is 0; the second has
  // not been painted yet.
  expect([viewed, onExit.mock.calls]).toEqual([[1], []])
  post('next', 1)
  expect(onExit).toHaveBeenCalledOnce()
})

it('only draws while it is hidden', () => {
  const { post, cards, viewed, reveal, onExit, onVisualReady } = shown(false)
  // While hidden, `ready` is still answered with a card, but one that cannot speak. The other
  // messages have no outward effect.
  for (const type of ['ready', 'painted', 'next', 'exit']) post(type, 0)
  expect(cards).toMatchObject([{ position: 0, canSpeak: false }])
  expect([viewed, onExit.mock.calls, onVisualReady.mock.calls]).toEqual([[], [], []])
  // The paint that came while hidden counts now, without a new message from the page.
  reveal()
  expect([viewed, onVisualReady.mock.calls]).toEqual([[1], [[]]])
})

it('gives up on a page that paints nothing, and goes on at the same card after a retry', () => {
  // Only the timeout functions are faked; everything else keeps running on real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { post, cards } = shown()
  post('ready')
  // Moves to the second card without a paint, so the retry has a position to preserve.
  post('next', 0)
  // After 15 seconds without a paint the web view is taken down and a reload button appears.
  act(() => void vi.advanceTimersByTime(15_000))
  expect(mountedWebViews()).toEqual([])
  fireEvent.click(screen.getByRole('button', { name: t('重新加载') }))
  // Emptied so that the check below sees only what the new page receives.
  cards.length = 0
  post('ready')
  expect(cards).toMatchObject([{ position: 1 }])
})
