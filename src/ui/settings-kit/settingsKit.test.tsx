// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { SettingsRow } from './SettingsRow'
import type { SettingsRowProps } from './SettingsRow'
import { SettingsSection } from './SettingsSection'

// The kit's switch is drawn by the phone's animation thread, which there is none of here.
vi.mock('heroui-native/switch', () => ({ Switch: () => null }))

// Without this, rows of earlier cases would stay in the document, and getByRole fails when it
// finds more than one match.
afterEach(cleanup)

const onPress = vi.fn()

describe('SettingsRow', () => {
  // The icons count the svg elements in a row: one for a check or a chevron. A switch counts 0
  // because the mock above draws nothing.
  it.each<[string, Partial<SettingsRowProps>, { role: string; checked?: string; icons: number }]>([
    ['a switch', { onPress, checked: true }, { role: 'switch', checked: 'true', icons: 0 }],
    ['a choice', { onPress, selected: true }, { role: 'radio', checked: 'true', icons: 1 }],
    ['another choice', { onPress, selected: false }, { role: 'radio', checked: 'false', icons: 0 }],
    ['a way on', { onPress }, { role: 'button', icons: 1 }],
    ['an action', { onPress, chevron: false }, { role: 'button', icons: 0 }],
  ])('is %s by what it is given', (_, props, { role, checked, icons }) => {
    // The table shares one mock among its cases, so calls from the case before must be forgotten
    // for toHaveBeenCalledOnce to hold.
    onPress.mockClear()
    render(<SettingsRow label="Reminders" {...props} />)
    const row = screen.getByRole(role, { name: 'Reminders' })
    // A missing attribute reads as null, while the table leaves checked undefined for buttons; the
    // fallback makes the two equal.
    expect(row.getAttribute('aria-checked') ?? undefined).toBe(checked)
    expect(row.querySelectorAll('svg')).toHaveLength(icons)
    fireEvent.click(row)
    expect(onPress).toHaveBeenCalledOnce()
  })

  it('can be nothing but a line of text', () => {
    render(<SettingsRow label="Version" value="1.0" />)
    expect(screen.queryByRole('button')).toBeNull()
  })

  it('warns in red, whatever its icon says', () => {
    render(<SettingsRow label="Sign out" icon="setting.logout" iconTone="known" destructive />)
    expect(screen.getByText('Sign out').className).toMatch(/text-danger/)
    // Without onPress there is no chevron, so the only svg is the row's own icon.
    expect(document.querySelector('svg')?.getAttribute('color')).toBe('#dd2a16')
  })
})

it('divides the rows that are there', () => {
  const { container } = render(
    <SettingsSection dividerInset="bare-icon">
      <SettingsRow label="One" />
      {null}
      <SettingsRow label="Two" />
      {false}
    </SettingsSection>,
  )
  // Four children, but null and false are dropped before the dividers are placed: two rows remain,
  // with one divider between them.
  expect(container.querySelectorAll('.bg-rule')).toHaveLength(1)
})
