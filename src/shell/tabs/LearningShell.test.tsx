// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { simulateMemoryWarning } from '@/platform/app-state/index.node'
import { LearningShell, type LearningShellProps } from './LearningShell'
import type { LearningTab } from '@/learning/app/LearningNavigation'

const INSETS = { top: 0, left: 0, right: 0, bottom: 24 }
const viewed: unknown[] = []
addProductObserver(({ name, properties }) => viewed.push(`${name} ${properties.tab}`))

let cover: (covered: boolean) => void
function Shell(props: Partial<LearningShellProps>) {
  const [activeTab, setActiveTab] = useState<LearningTab>('home')
  return (
    <SafeAreaInsetsContext value={INSETS}>
      <LearningShell
        activeTab={activeTab}
        onTabChange={setActiveTab}
        focused
        showNavigation
        navigationDisabled={false}
        learningContent={<p>home page</p>}
        otherContent={{
          path: <p>path page</p>,
          center: ({ onCoveredChange }) => {
            cover = onCoveredChange
            return <p>center page</p>
          },
          immersion: () => <p>immersion page</p>,
          account: <p>account page</p>,
        }}
        {...props}
      />
    </SafeAreaInsetsContext>
  )
}
/** The pages that exist, the one in view in capitals. */
const pages = () =>
  screen.getAllByText(/page$/).map((page) => {
    const host = page.closest<HTMLElement>('[data-testid^="tab-page"]')!
    const name = page.textContent!.split(' ')[0]!
    return host.style.visibility === 'hidden' ? name : name.toUpperCase()
  })
const open = (name: string) => fireEvent.click(screen.getByRole('tab', { name }))
const settle = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds))

beforeEach(() => {
  vi.useFakeTimers()
  viewed.length = 0
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it('builds the other pages one by one once the first clip is there', async () => {
  const { rerender } = render(<Shell preparePages starting />)
  await settle(1000)
  expect(pages()).toEqual(['HOME'])
  expect(viewed).toEqual([])
  rerender(<Shell preparePages />)
  const seen = [pages()]
  for (let step = 0; step < 60 && pages().length < 5; step += 1) {
    await settle(1)
    if (pages().length !== seen.at(-1)!.length) seen.push(pages())
  }
  expect(seen.map((step) => step.length)).toEqual([1, 2, 3, 4, 5])
  expect(seen[1]).toEqual(['path', 'HOME'])
  expect(viewed).toEqual(['tab_viewed home'])
})

it('builds a page when it is first opened, and keeps it', () => {
  render(<Shell />)
  open('我的')
  expect(pages()).toEqual(['home', 'ACCOUNT'])
  expect(screen.getByRole('tab', { name: '我的' }).ariaSelected).toBe('true')
  open('视频流')
  expect(pages()).toEqual(['HOME', 'account'])
  open('视频流')
  expect(viewed).toEqual(['tab_viewed home', 'tab_viewed account', 'tab_viewed home'])
})

it('gives the whole screen to a page that is covered', () => {
  const { container } = render(<Shell />)
  const spaceBelowPages = () =>
    container.querySelector<HTMLElement>('[style*="margin-bottom"]')?.style.marginBottom
  open('词汇')
  expect(spaceBelowPages()).toBe('71px') // the bar, and the 24 that the system takes
  act(() => cover(true))
  expect(screen.queryByRole('tablist')).toBeNull()
  expect(spaceBelowPages()).toBe('0px')
  act(() => cover(false))
  expect(screen.getByRole('tablist')).toBeTruthy()
})

it('refuses to switch while it is told to', () => {
  render(<Shell navigationDisabled />)
  open('我的')
  expect(pages()).toEqual(['HOME'])
})

it('keeps only home and the page in view once memory has run short', () => {
  render(<Shell />)
  open('路径')
  open('词汇')
  expect(pages()).toEqual(['path', 'CENTER', 'home'])
  act(() => void simulateMemoryWarning())
  expect(pages()).toEqual(['CENTER', 'home'])
  open('路径')
  expect(pages()).toEqual(['PATH', 'home'])
})
