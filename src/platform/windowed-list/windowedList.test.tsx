// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { WindowedList } from './index.tsx'

afterEach(cleanup)

const PAGE = 60
const ROW_HEIGHT = 80
const LIST_HEIGHT = 400
/** The last rows of five pages, which are at the end of the list. */
const INDEX_IN_VIEW = 5 * PAGE - 3

function Words({ from }: { from: number }) {
  return (
    <WindowedList
      keepsPlace
      testID="list"
      data={Array.from({ length: 5 * PAGE }, (_, index) => from + index)}
      keyExtractor={String}
      getItemLayout={(_, index) => ({ length: ROW_HEIGHT, offset: index * ROW_HEIGHT, index })}
      maxToRenderPerBatch={5 * PAGE}
      renderItem={({ item }) => <p>{`word ${item}`}</p>}
    />
  )
}

it('keeps the row that a phone holds on to while a page of words goes above it and one comes below', async () => {
  const { rerender } = render(<Words from={0} />)
  const list = screen.getByTestId('list')
  Object.defineProperties(list, {
    offsetHeight: { value: LIST_HEIGHT },
    scrollHeight: { value: 5 * PAGE * ROW_HEIGHT },
    scrollTop: { value: INDEX_IN_VIEW * ROW_HEIGHT },
  })
  fireEvent.scroll(list)
  const row = await screen.findByText(`word ${INDEX_IN_VIEW}`)
  rerender(<Words from={PAGE} />)
  expect(row.isConnected).toBe(true)
})
