// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { AccessibilityInfo } from 'react-native'
import { beforeEach, expect, it, vi } from 'vitest'
import { BelowPortal, PortalWindow } from './PortalWindow'

vi.mock('@/platform/focus', () => import('@/platform/focus/index.ts'))
const sendAccessibilityEvent = vi.fn()
beforeEach(() => void Object.assign(AccessibilityInfo, { sendAccessibilityEvent }))

const nothing = () => {}

it('leads a phone’s screen reader into the window on top, and hides the rest from it', () => {
  const application = (windows: readonly string[]) => (
    <>
      <BelowPortal>
        <button>page</button>
      </BelowPortal>
      {windows.map((name) => (
        <PortalWindow key={name} label={name} onEscape={nothing}>
          <button>{name}</button>
        </PortalWindow>
      ))}
    </>
  )
  const found = () => screen.getAllByRole('button').map(({ textContent }) => textContent)
  const { rerender } = render(application([]))
  for (const windows of [['sheet'], ['sheet', 'question'], ['sheet'], []]) {
    rerender(application(windows))
    expect(found()).toEqual([windows.at(-1) ?? 'page'])
  }
  const focused = sendAccessibilityEvent.mock.calls.map(([window]) => window.textContent)
  expect(focused).toEqual(['sheet', 'question'])
})
