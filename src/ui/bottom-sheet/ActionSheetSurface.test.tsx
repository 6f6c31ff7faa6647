// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { expect, it, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { ActionSheetSurface } from './ActionSheetSurface'

// The caller answers the first tap by setting isOpen to false. The backdrop stays mounted but
// loses its press handler, so the second tap lands on it and the count stays at 1.
it('asks to close once when a double tap falls on its backdrop', () => {
  const onRequestClose = vi.fn()
  // Builds the same tree for either state, so rerender updates the mounted sheet instead of
  // replacing it.
  const sheet = (state: { isOpen: boolean }) => (
    <GestureHandlerRootView>
      <ActionSheetSurface label="Tools" testID="tools" onRequestClose={onRequestClose} {...state} />
    </GestureHandlerRootView>
  )
  const { rerender } = render(sheet({ isOpen: true }))
  const backdrop = screen.getByLabelText(t('关闭'))
  // To Android's gestures, what has no colour of its own is a hole.
  expect(backdrop.className).toMatch(/\bbg-/)
  fireEvent.click(backdrop)
  rerender(sheet({ isOpen: false }))
  fireEvent.click(screen.getByLabelText(t('关闭')))
  expect(onRequestClose).toHaveBeenCalledTimes(1)
})
