import type { ReactNode } from 'react'
import { View } from 'react-native'

/** A feed is laid out for a phone. In a wide browser window it stands in the middle, as wide as one. */
export function FeedColumn({ children }: { children?: ReactNode }) {
  return (
    <View className="flex-1 items-center bg-clip-sheet">
      <View className="w-full flex-1 bg-canvas web:max-w-[480px]">{children}</View>
    </View>
  )
}
