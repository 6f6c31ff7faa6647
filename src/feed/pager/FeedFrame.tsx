import type { ReactNode } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { browserApp } from '@/config/appEnvironment'
import { cn } from '@/ui/classNames'

/** From this width on the feed stands in the middle, as wide as a phone. A browser's page does so by itself. */
const WIDE_WINDOW = 560
const PHONE_WIDTH = 430
/** In a lower window the word would lie under the day's count. */
const PHONE_HEIGHT = 640
/** The tabs lie over this much of the feed, and keep their size. */
const UNDER_TABS = 17

/** Gives a feed the proportions of a phone, also on a tablet and in a low window of a browser. */
export function FeedFrame({ children }: { children: ReactNode }) {
  const { width, height } = useWindowDimensions()
  // Never on a phone, where the keyboard lowers the window, too.
  const scale = browserApp && height > 0 ? Math.min(1, height / PHONE_HEIGHT) : 1
  const size = `${100 / scale}%` as const
  const shrunk = { width: size, height: size, transform: [{ scale }], transformOrigin: 'top left' }
  return (
    <View className="flex-1 items-center bg-sheet">
      <View
        className="w-full flex-1"
        style={{
          maxWidth: width < WIDE_WINDOW ? undefined : PHONE_WIDTH,
          paddingBottom: UNDER_TABS * (1 - scale),
        }}
      >
        <View className={cn('bg-canvas', scale === 1 && 'flex-1')} style={scale < 1 && shrunk}>
          {children}
        </View>
      </View>
    </View>
  )
}
