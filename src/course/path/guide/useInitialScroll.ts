import { useRef, type ComponentRef } from 'react'
import type { LayoutChangeEvent, ScrollView, View } from 'react-native'
import { useScrollGestures } from '@/ui/useScrollGestures'

/** Keeps one row at the top while the page around it fills up, until the learner takes over. */
export function useInitialScroll() {
  const page = useRef<ComponentRef<typeof ScrollView>>(null)
  const list = useRef<ComponentRef<typeof View>>(null)
  const rowTop = useRef<number>(null)
  const isReleased = useRef(false)
  const release = () => void (isReleased.current = true)

  // The list is measured each time: a browser reports no layout for what has only moved.
  function follow(): void {
    list.current?.measure((_x, listTop) => {
      if (isReleased.current || rowTop.current === null) return
      page.current?.scrollTo({ y: listTop + rowTop.current, animated: false })
    })
  }

  const gestures = useScrollGestures(page, { onDragBegin: release })
  return {
    release,
    pageProps: { ref: page, onContentSizeChange: follow, ...gestures },
    listProps: { ref: list, onLayout: follow },
    rowProps: {
      onLayout({ nativeEvent }: LayoutChangeEvent) {
        rowTop.current = nativeEvent.layout.y
        follow()
      },
    },
  }
}
