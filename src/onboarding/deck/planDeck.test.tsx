// @vitest-environment jsdom
import { act, render, screen } from '@testing-library/react'
import { Animated } from 'react-native'
import { expect, it, vi } from 'vitest'
import { DEFAULT_MAGIC_ANSWERS } from '@/onboarding/answers/magicAnswers'
import { hold, pass, press, setUpShowcase, wrapper } from '@/onboarding/showcase.fixture'
import { loopingVideos } from '@/platform/looping-video/index.node'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import * as stage from './DeckStage'
import { MagicBlueprintRedesignScreen } from './MagicBlueprintRedesignScreen'
import type { MagicBlueprintRedesignScreenProps } from './MagicBlueprintRedesignScreen'

const cues = setUpShowcase()
const CLAIM = 'magic-blueprint-continue'

/**
 * By default 1500 ms pass, which is enough for the deal to end. Tests that need an earlier moment
 * give their own time. continueWith renders the same screen again with another callback.
 */
async function open(props: Partial<MagicBlueprintRedesignScreenProps> = {}, afterMs = 1500) {
  const plan = (onContinue: () => void) => (
    <MagicBlueprintRedesignScreen
      answers={DEFAULT_MAGIC_ANSWERS}
      locale="en"
      onBack={() => {}}
      onContinue={onContinue}
      {...props}
    />
  )
  const onContinue = vi.fn()
  const { rerender, unmount } = render(plan(onContinue), { wrapper })
  await pass(afterMs)
  return { onContinue, unmount, continueWith: (next: () => void) => rerender(plan(next)) }
}

const topCard = () => screen.getByTestId(/blueprint-deck-card-top-/)
/**
 * The ids of the cards, such as t1_p1, are five characters long.
 */
const topId = () => topCard().dataset.testid!.slice(-5)

it('deals without rendering the screen for each frame, and then costs no frames', async () => {
  const renders = vi.spyOn(stage, 'DeckStage')
  await open({}, 400)
  // The deal is still running at 400 ms, so this jump has no effect: the first card is on top at
  // the end.
  press('blueprint-deck-dot-2')
  expect(loopingVideos()).toEqual([])
  await pass(1100)
  expect([topId(), cues, loopingVideos().length]).toEqual(['t1_p1', ['card_fan'], 1])
  expect(renders.mock.calls.length).toBeLessThanOrEqual(3)
  // No timer is left, so a deck at rest asks for no further frame.
  expect(vi.getTimerCount()).toBe(0)
})

// A drag of 90 brings the next card, one of -60 springs back with a snap, and one of 12 goes back
// without any cue.
it.each([
  { x: 90, top: 't1_p2', played: ['card_flick'] },
  { x: -60, top: 't1_p1', played: ['card_snap'] },
  { x: 12, top: 't1_p1', played: [] },
])('has $top on top after a slow drag of $x', async ({ x, top, played }) => {
  await open()
  const release = await hold(topCard().parentElement!, { x })
  release()
  await pass(1200)
  // The first cue is the card_fan of the deal, so it is left out.
  expect([topId(), cues.slice(1)]).toEqual([top, played])
})

it('draws nothing while a card is held still, and goes on with it', async () => {
  await open()
  const release = await hold(topCard().parentElement!, { x: 90 })
  // The springs need time to settle under the still finger. The spy comes only afterwards and
  // counts none of their last movements.
  await pass(2000)
  const drawn = vi.spyOn(Animated.Value.prototype, 'setValue')
  await pass(200)
  expect(drawn).not.toHaveBeenCalled()
  release()
  await pass(1200)
  expect(topId()).toBe('t1_p2')
})

it('draws the cards in the order of their slots after a jump', async () => {
  await open()
  press('blueprint-deck-dot-3')
  await pass(1200)
  const cards = screen.getAllByTestId(/blueprint-deck-card-/)
  // Dots count from 0, so dot 3 brings the fourth card to the top with 50. The fifth follows with
  // 40, and then the order wraps round to the first with 30.
  expect(cards.map((card) => card.parentElement!.style.zIndex)).toEqual([
    '30',
    '20',
    '10',
    '50',
    '40',
  ])
  // A press on the dot of the card that is already on top moves on to the next one.
  press('blueprint-deck-dot-3')
  await pass(1200)
  expect(topId()).toBe('t1_p5')
})

it('continues once at the end of a claim, by the newest callback', async () => {
  // After 100 ms the deal is still running, so the claim interrupts it. That is why no card_fan is
  // among the cues below.
  const { onContinue, continueWith } = await open({}, 100)
  press(CLAIM)
  expect(screen.getByRole('button', { name: 'Adding to today…' }).ariaDisabled).toBe('true')
  // getByText throws if the text is missing, so this line is a check in itself.
  screen.getByText('Starts from Basic · 5 clips queued for today')
  const newest = vi.fn()
  continueWith(newest)
  // At 780 ms the claim is still running, and by 1280 ms it has ended.
  await pass(780)
  expect(newest).not.toHaveBeenCalled()
  await pass(500)
  expect([newest.mock.calls.length, onContinue.mock.calls.length]).toEqual([1, 0])
  expect(cues).toEqual(['card_gather', 'deck_confirm'])
  // The deck is already claimed, so another press continues at once.
  press(CLAIM)
  expect(newest).toHaveBeenCalledTimes(2)
})

it('does not continue for a learner who left during the claim', async () => {
  const { onContinue, unmount } = await open()
  press(CLAIM)
  await pass(300)
  unmount()
  await pass(1000)
  expect(onContinue).not.toHaveBeenCalled()
})

it('with reduced motion does everything at once, also when that was turned on during a claim', async () => {
  const { onContinue } = await open()
  press(CLAIM)
  // The change makes a new deck, and the claim of the old one is dropped with it.
  act(() => simulateReducedMotion(true))
  const release = await hold(topCard().parentElement!, { x: 90 })
  release()
  expect(topId()).toBe('t1_p2')
  await pass(0)
  press('blueprint-deck-dot-4')
  expect([topId(), loopingVideos()]).toEqual(['t1_p5', []])
  press(CLAIM)
  expect(onContinue).toHaveBeenCalledOnce()
  // Time enough for the dropped claim to have ended. The count stays at one, so it did not
  // continue as well.
  await pass(1000)
  expect(onContinue).toHaveBeenCalledOnce()
})

it.each([
  { locale: 'en', notificationsEnabled: true, summary: 'Jan 31+600 words18m/day20:00 nudge' },
  { locale: 'zh', notificationsEnabled: false, summary: '1月31日+600 词18 分钟/天假名微课' },
])('sums the plan up as $summary', async ({ summary, ...props }) => {
  // From January 1 to January 31 are 30 days, and 20 words a day make the 600 in the summary.
  vi.setSystemTime(new Date(2027, 0, 1, 12))
  await open(
    { ...props, answers: { ...DEFAULT_MAGIC_ANSWERS, level: 'nothing', dailyWords: 20 } },
    0,
  )
  expect(screen.getByTestId('blueprint-plan-summary').textContent).toBe(summary)
})
