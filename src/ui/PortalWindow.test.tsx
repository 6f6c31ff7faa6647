// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { BelowPortal, PortalWindow } from './PortalWindow'

const nothing = () => {}

it('lets a screen reader find only the window on top, and then the page again', () => {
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
})
