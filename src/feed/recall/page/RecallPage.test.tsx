// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t, type SourceText } from '@/i18n/translator'
import { player, resetPlayer } from '@/platform/clip-preparation/index.node'
import { sampleItem, SCHEDULES } from '../sampleItem.fixture'
import { RecallPage } from './RecallPage'
import type { RecallPageProps } from './RecallPageProps'

afterEach(() => {
  cleanup()
  resetPlayer()
})

/** Keeps the draft, as a round does. */
function Question(props: Partial<RecallPageProps>) {
  const [draft, setDraft] = useState<boolean>()
  return (
    <FeedLayoutProvider>
      <RecallPage
        {...{ active: true, moving: false, busy: false, revealed: false, mediaAttempt: 0 }}
        {...{ onNext() {}, onReplayWord() {}, onRetryMedia() {} }}
        item={sampleItem({ schedule: SCHEDULES[3] })}
        draftRecalled={draft}
        onClaim={setDraft}
        onUndoWrong={() => setDraft(false)}
        {...props}
      />
    </FeedLayoutProvider>
  )
}

const control = (label: SourceText) => screen.queryByLabelText(t(label))
const press = (label: SourceText) => act(async () => void fireEvent.click(control(label)!))
const burst = () => screen.queryByTestId('recall-mastery-burst')

it('celebrates a word that is mastered, and takes that back without a second sound', async () => {
  const onWordPauseTap = vi.fn()
  render(<Question onWordPauseTap={onWordPauseTap} />)
  expect(screen.queryByText(/ate/)).toBeNull()
  fireEvent.click(control('认识')!)
  expect([onWordPauseTap.mock.calls.length, !!burst(), control('认识')]).toEqual([1, true, null])
  screen.getByText(t('已掌握 ✓ · 4 次全过'))
  screen.getByText('たべる · ate')

  await press('其实记错了')
  screen.getByText(t('再记一遍 · 本轮末尾再考一次'))
  expect([burst(), control('其实记错了'), player.sounds]).toEqual([null, null, ['correct']])
})

it.each([{ busy: true }, { moving: true }, { active: false }, { materialStale: true }])(
  'takes no judgement with %o',
  async (lock) => {
    render(<Question {...lock} />)
    await press('认识')
    expect([screen.queryByTestId('recall-revealed'), player.sounds]).toEqual([null, []])
  },
)

it.each([{ recalled: true }, { recalled: false }, { recalled: null }])(
  'shows the earlier answer $recalled in silence, and for good',
  async ({ recalled }) => {
    await act(async () => void render(<Question revealed response={{ recalled, at: '' }} />))
    const outcome = screen.queryByText(
      t(recalled ? '已掌握 ✓ · 4 次全过' : '再记一遍 · 本轮末尾再考一次'),
    )
    expect(outcome === null).toBe(recalled === null)
    expect([control('其实记错了'), player.sounds]).toEqual([null, []])
  },
)

it('offers the sentence on request from the second tier on', async () => {
  const { rerender } = render(<Question item={sampleItem({ schedule: SCHEDULES[1] })} />)
  expect(control('字幕')).toBeNull()
  rerender(<Question item={sampleItem({ schedule: SCHEDULES[2] })} />)
  await press('字幕')
  expect(control('收起字幕')).not.toBeNull()
})

it('stays silent about an answer that could not be recorded', async () => {
  const direct = { onClaim: undefined, onAnswer: async () => false }
  const { rerender } = render(<Question {...direct} />)
  await press('认识')
  await act(async () => rerender(<Question {...direct} draftRecalled />))
  expect(player.sounds).toEqual([])
})
