// @vitest-environment jsdom
import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { DEFAULT_MAGIC_ANSWERS } from '@/onboarding/answers/magicAnswers'
import { pass, press, setUpShowcase } from '@/onboarding/showcase.fixture'
import { mountedPagers } from '@/platform/feed-pager/index.node'
import { loopingVideos } from '@/platform/looping-video/index.node'
import type { LiveTrialBeat } from './LiveTrialBeat'
import { MagicLiveTrialStage } from './MagicLiveTrialStage'

/**
 * Collects the feedback cues that are fired, in order, for the tests to compare.
 */
const cues = setUpShowcase()

/**
 * Mounts the stage under a small parent that keeps beat and answers, because the stage reports
 * changes and is handed the new values back. The mocks record each report before the state is set.
 * `beats` lists the reported beats so far; the one a test opens with is not among them.
 */
async function open(from: LiveTrialBeat) {
  const runner = { onBack: vi.fn(), onComplete: vi.fn(), onBeat: vi.fn(), onAnswer: vi.fn() }
  function Runner() {
    const [beat, setBeat] = useState(from)
    const [answers, setAnswers] = useState(DEFAULT_MAGIC_ANSWERS)
    return (
      <MagicLiveTrialStage
        {...{ beat, answers, onBack: runner.onBack, onComplete: runner.onComplete }}
        onChangeBeat={(next) => (runner.onBeat(next), setBeat(next))}
        onChangeAnswers={(change) => (
          runner.onAnswer(change),
          setAnswers({ ...answers, ...change })
        )}
      />
    )
  }
  render(<Runner />)
  await pass(0)
  return { ...runner, beats: () => runner.onBeat.mock.calls.flat() }
}

/**
 * The pager without an axis moves between the two words, the horizontal one between the voices of
 * the second.
 */
const pager = (axis?: 'horizontal') => mountedPagers().find((one) => one.axis === axis)!
/**
 * Reports a page as selected, as a finished swipe would. The check is case-sensitive:
 * 'trial-focus' goes to the word pager, 'T1_P2_B' to the voices.
 */
const swipeTo = (id: string) =>
  act(() => pager(id.startsWith('trial') ? undefined : 'horizontal').onPageSelected({ id }))
/**
 * The first word has a single clip, whose id differs from that of its pager page, so it is written
 * out here.
 */
const shownId = () =>
  pager().selectedId === 'trial-intro' ? 'T1_P1_A' : pager('horizontal').selectedId
/**
 * A function, because the shown page changes during a test. Other pages can be mounted with the
 * same buttons, so queries are kept within this one.
 */
const page = () => within(screen.getByTestId(`magic-trial-page-${shownId()}`))
const pressOnPage = (name: string | RegExp) =>
  fireEvent.click(page().getAllByRole('button', { name })[0]!)

it('leads from the first word to the card of the second, and plays each clip aloud', async () => {
  const { beats, onComplete } = await open('scroll-word')
  // The voices can't be swiped while the first word is still up.
  expect(pager('horizontal').enabled).toBe(false)
  // Muted on the first word, yet the second is expected to play aloud.
  pressOnPage('Mute Japanese voice')
  swipeTo('trial-focus')
  await pass(0)
  expect(loopingVideos()).toMatchObject([
    { source: expect.stringContaining('T1_P2_A'), muted: false },
  ])

  // Too early: neither this press nor selecting the voice already shown may bring a beat, so the
  // list still has one entry below.
  pressOnPage(/本当/)
  swipeTo('T1_P2_A')
  expect(beats()).toEqual(['swipe-scene'])
  swipeTo('T1_P2_B')
  expect(page().getByTestId('subtitle-selection').parentElement!.textContent).toContain(
    'ありがとう',
  )
  pressOnPage(/本当/)
  expect(beats()).toEqual(['swipe-scene', 'tap-word', 'word-unlocked'])
  // Covers the whole walk, so a cue too many or too few at any step fails here.
  expect(cues).toEqual(['tick', 'swipe_boundary', 'swipe_boundary', 'swipe_boundary', 'aha_unlock'])

  within(screen.getByTestId('word-explanation-card')).getByRole('heading', { name: 'ありがとう' })
  // With the card open the voice stays, the word pager is locked and the translation is gone from
  // the page.
  expect([shownId(), pager().enabled, page().queryByText('Thank you so much!')]).toEqual([
    'T1_P2_B',
    false,
    null,
  ])
  press('magic-trial-continue')
  expect(onComplete).toHaveBeenCalledOnce()
})

it('can be walked by its cues alone, which hide while a pager moves', async () => {
  const { beats } = await open('scroll-word')
  // Each press has to bring up the next cue in this list, or the following round finds nothing to
  // press.
  for (const cue of ['swipe-cue', 'callout-horizontal', 'callout-subtitle-tap']) {
    act(() => pager().onMotion({ moving: true }))
    expect(screen.queryAllByTestId(/swipe-cue|callout|shimmer/)).toEqual([])
    act(() => pager().onMotion({ moving: false }))
    press(`magic-trial-${cue}`)
  }
  // The callout leads to T1_P2_C: the second voice in order, though not by the letter of its id.
  expect([beats(), shownId()]).toEqual([['swipe-scene', 'tap-word', 'word-unlocked'], 'T1_P2_C'])
})

it('opens on the second voice for a learner who comes back, and walks back to the way out', async () => {
  const { onBack } = await open('word-unlocked')
  // Four pages for four presses. The first Back leaves the voice as it is, hence T1_P2_C twice;
  // `onBack` must stay uncalled until the fourth.
  for (const shown of ['T1_P2_C', 'T1_P2_C', 'T1_P2_A', 'T1_P1_A']) {
    expect([shownId(), onBack.mock.calls.length]).toEqual([shown, 0])
    pressOnPage('Back')
  }
  expect(onBack).toHaveBeenCalledOnce()
})

it('starts over when the learner swipes back to the first word', async () => {
  const { beats } = await open('tap-word')
  swipeTo('trial-intro')
  swipeTo('trial-focus')
  // Going back to the first word also resets the voice, so the second word opens on T1_P2_A again.
  expect([beats(), shownId()]).toEqual([['scroll-word', 'swipe-scene'], 'T1_P2_A'])
})

it.each(['Skip', 'Know it'])('is left by "%s" without an answer', async (name) => {
  const { onComplete, onAnswer } = await open('swipe-scene')
  pressOnPage(name)
  expect([onComplete.mock.calls.length, onAnswer.mock.calls.length]).toEqual([1, 0])
})

it('goes round the audio sequences', async () => {
  const { onAnswer } = await open('scroll-word')
  // Three presses make the full circle. The runner feeds each answer back, so the next press goes
  // on from there.
  for (const audioSequence of ['word_first', 'clip', 'contrast']) {
    fireEvent.click(page().getByTestId('clip-sequence-toggle-button'))
    expect(onAnswer).toHaveBeenLastCalledWith({ audioSequence })
  }
})
