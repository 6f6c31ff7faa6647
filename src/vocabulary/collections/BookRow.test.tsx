// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { nothing } from '../samples.fixture'
import { BookRow } from './BookRow'

afterEach(cleanup)

it.each([
  { mastered: 0, width: undefined },
  { mastered: 1, width: '4%' },
  { mastered: 101, width: '51%' },
])('draws $mastered mastered words of 200 as a bar of $width', ({ mastered, width }) => {
  const book = { id: 'book', title: 'Book', total: 200, mastered, percent: mastered / 2 }
  render(<BookRow book={book} index={0} checked busy={false} onOpen={nothing} onToggle={nothing} />)
  expect(screen.queryByRole('progressbar')?.querySelector('div')?.style.width).toBe(width)
})
