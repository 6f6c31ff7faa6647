// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import type { LayoutChangeEvent } from 'react-native'
import { expect, it, vi } from 'vitest'
import { useInitialScroll } from './useInitialScroll'

it('keeps a row at the top while phrases arrive above its list, until the learner takes over', () => {
  const { pageProps, listProps, rowProps, release } = renderHook(useInitialScroll).result.current
  const scrollTo = vi.fn<(to: { y: number }) => void>()
  let listTop = 100
  Object.assign(pageProps.ref, { current: { scrollTo } })
  // The fake list answers with the current listTop, so a later measure sees what growAboveList has
  // added.
  Object.assign(listProps.ref, {
    current: { measure: (tell: (x: number, y: number) => void) => tell(0, listTop) },
  })
  const growAboveList = () => {
    listTop += 300
    pageProps.onContentSizeChange()
  }

  rowProps.onLayout({ nativeEvent: { layout: { y: 60 } } } as LayoutChangeEvent)
  growAboveList()
  release()
  growAboveList()
  // The row's layout gives 100 + 60 = 160 and the first growth 400 + 60 = 460. The second growth
  // comes after release, so it adds no third scroll.
  expect(scrollTo.mock.calls.map(([{ y }]) => y)).toEqual([160, 460])
})
