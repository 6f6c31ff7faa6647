// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react'
import { use } from 'react'
import { Text } from 'react-native'
import { afterEach, expect, it } from 'vitest'
import type { FeedPagerProps } from '../contract'
import { PageDistance } from './pageDistance'
import { PhonePager } from './PhonePager'

afterEach(cleanup)

const Distance = () => <Text testID="distance">{use(PageDistance)}</Text>

function pagerOf(pages: Pick<FeedPagerProps, 'axis' | 'selectedId' | 'children'>) {
  const ids = pages.children.map((_, index) => `${index}`)
  return (
    <PhonePager
      {...pages}
      pageIds={ids}
      renderedPageIds={ids}
      emptyPageIds={[]}
      enabled
      animateSelection={false}
      boundaryStatus="idle"
      onPageSelected={() => {}}
      onMotion={() => {}}
      onEndReached={() => {}}
    />
  )
}

it('tells each page how many swipes it is away, in a row above or below too', () => {
  const row = (selectedId: string) =>
    pagerOf({
      axis: 'horizontal',
      selectedId,
      children: [0, 1, 2].map((id) => <Distance key={id} />),
    })
  const { rerender } = render(pagerOf({ selectedId: '0', children: [row('0'), row('2')] }))
  const distances = () => screen.getAllByTestId('distance').map((page) => Number(page.textContent))
  expect(distances()).toEqual([0, 1, 2, 3, 2, 1])
  rerender(pagerOf({ selectedId: '1', children: [row('1'), row('2')] }))
  expect(distances()).toEqual([2, 1, 2, 2, 1, 0])
})
