// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { endTransitions, leaveTabOnAndroid } from '@/platform/page-stack/phoneScreens.fixture'
import { StudyOverviewController } from './StudyOverviewController'

vi.mock('@/platform/page-stack', () => import('@/platform/page-stack/index.tsx'))
vi.mock('react-native-screens', () => import('@/platform/page-stack/phoneScreens.fixture'))
vi.mock('../home/LearningCenterHomeController', () => ({
  LearningCenterHomeController: ({ onManage }: { onManage: () => void }) => (
    <button onClick={onManage}>manage</button>
  ),
}))
vi.mock('../collections/StudyBookSelectionController', () => ({
  StudyBookSelectionController: (props: {
    onOpen: (book: object) => void
    onClose: () => void
  }) => (
    <>
      <button onClick={() => props.onOpen({ id: 'book', title: 'Book' })}>open</button>
      <button onClick={props.onClose}>close</button>
    </>
  ),
}))
vi.mock('../preview/StudyBookPreviewController', () => ({ StudyBookPreviewController: () => null }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

const press = (name: string) => fireEvent.click(screen.getByText(name))
/** From below to above. */
const pages = () => screen.getAllByTestId(/^study-/).map(({ dataset }) => dataset.testid)

function showTab(system: 'ios' | 'android') {
  vi.stubEnv('EXPO_OS', system)
  render(<StudyOverviewController spaceId="space" center={{ data: null }} onPlayWord={() => {}} />)
}

it.each(['ios', 'android'] as const)(
  'opens and closes one page after the other on %s',
  (system) => {
    showTab(system)
    press('manage')
    endTransitions()
    press('close')
    endTransitions()
    press('manage')
    endTransitions()
    press('open')
    expect(pages()).toEqual(['study-home', 'study-2', 'study-3'])
  },
)

it('takes touches again after the tab was left while a page was closing', () => {
  showTab('android')
  press('manage')
  endTransitions()
  press('close')
  leaveTabOnAndroid()
  act(() => vi.advanceTimersByTime(2000))
  press('manage')
  expect(pages()).toEqual(['study-home', 'study-2'])
})
