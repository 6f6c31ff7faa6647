import { useRef } from 'react'
import type { ScrollViewProps } from 'react-native'
import { keepTouch } from '@/platform/feed-pager'

/** For what scrolls inside a page. While not all of it fits, a finger on it doesn't turn the page. */
export function useScrollInPage() {
  const heights = useRef({ view: 0, content: 0 })
  return {
    onLayout: ({ nativeEvent }) => void (heights.current.view = nativeEvent.layout.height),
    onContentSizeChange: (_width, height) => void (heights.current.content = height),
    onTouchStart() {
      const { view, content } = heights.current
      if (content > view + 1) keepTouch('y')
    },
  } satisfies ScrollViewProps
}
