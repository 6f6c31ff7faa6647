// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { Phone } from '@/ui/phone.fixture'
import { SAMPLE_HOME } from '../samples.fixture'
import { LearningCenterHome } from './LearningCenterHome'

afterEach(cleanup)

it('shows no number that it does not know, and asks for a collection where there is none', () => {
  render(<LearningCenterHome {...SAMPLE_HOME} counts={null} books={[]} />, { wrapper: Phone })
  expect(screen.getByLabelText(t('掌握进度')).textContent).toMatch(/^\D*–\/ – \D*$/)
  expect(screen.getByLabelText(t('管理学习词集')).textContent).toContain(t('选择学习词集'))
})

it.each([
  { words: [], books: [], error: null, isEmpty: true, why: 'there is nothing' },
  { words: null, books: undefined, error: 'Failed', isEmpty: false, why: 'the read failed' },
  { words: null, books: undefined, error: null, isEmpty: false, why: 'it is still being read' },
])('calls the vocabulary empty: $isEmpty, when $why', ({ isEmpty, why: _why, ...state }) => {
  render(<LearningCenterHome {...SAMPLE_HOME} {...state} counts={null} />, { wrapper: Phone })
  expect(screen.queryByText(t('这里还没有词')) !== null).toBe(isEmpty)
  expect(screen.queryByText(t('选择学习词集')) !== null).toBe(isEmpty)
})

it('asks a guest to sign in for whatever needs an account', () => {
  const [act, onRequireAccount] = [vi.fn(), vi.fn()]
  const actions = { onSearch: act, onManage: act, onFilters: act, onWord: act, onPlay: act }
  render(
    <LearningCenterHome {...SAMPLE_HOME} {...actions} guest onRequireAccount={onRequireAccount} />,
    { wrapper: Phone },
  )
  const labels = [
    t('查词'),
    t('管理学习词集'),
    t('筛选词表'),
    /^猫 ねこ/,
    t('朗读 {{word}}', { word: '猫' }),
  ]
  for (const label of labels) fireEvent.click(screen.getByLabelText(label))
  expect([onRequireAccount.mock.calls.length, act.mock.calls.length]).toEqual([labels.length, 0])
})
