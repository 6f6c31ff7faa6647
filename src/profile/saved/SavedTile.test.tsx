// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { t } from '@/i18n/translator'
import { SavedTile } from './SavedTile'

afterEach(cleanup)

it('asks again for a cover whose token was replaced before it was refused', () => {
  // The token serves as the revision too, so a render with the next one looks like a reloaded list
  // that brought a new header.
  const tile = (token: string) => {
    const item = { id: 'a', title: '猫', detail: '', posterUrl: '/a', posterHeaders: { token } }
    return <SavedTile item={item} active revision={Number(token)} onOpen={() => {}} />
  }
  const { container, rerender } = render(tile('1'))
  const cover = () => container.querySelector('img')
  // The first request is still loading, so it keeps token 1 until it fails.
  rerender(tile('2'))
  fireEvent.error(cover()!)
  expect(cover()).not.toBeNull()

  // Token 2 was used for this attempt and nothing newer has come, so the title and the reload
  // button take over.
  fireEvent.error(cover()!)
  expect(cover()).toBeNull()
  expect(screen.getByText(t('重新加载封面'))).toBeTruthy()
})
