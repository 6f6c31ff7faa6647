/*
 * Shows the drawn shadow in a gallery, under a box like a toast and under the message input in
 * both its heights. The shadow comes first in each, so that the box lies over its inner half.
 */
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { useActiveTheme, useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { GradientShadow, RoundedGradientShadow } from './RoundedGradientShadow'

function ToastShadow() {
  const { shadow, corner } = nativeVisualTokens.networkNotice
  const alphaByte = shadow.alphaByte[useActiveTheme()]
  // The shadow is drawn from numbers and can't read classes, so 208 and 48 repeat `w-52` and
  // `h-12` and must change with them. The token holds an alphaByte for each theme; the single one
  // replaces it because it follows the spread.
  return (
    <View className="m-8 h-12 w-52">
      <RoundedGradientShadow
        width={208}
        height={48}
        corner={corner}
        color={useThemeColor('status-notice-shadow')}
        geometry={{ ...shadow, alphaByte }}
      />
      <View className="h-12 w-52 bg-status-notice-surface" style={{ borderRadius: corner }} />
    </View>
  )
}

/**
 * Here 288 repeats `w-72`, and the height is chosen alike for box and shadow.
 */
const input = (expanded: boolean) => (
  <View className="m-6 w-72" style={{ height: expanded ? 110 : 50 }}>
    <GradientShadow width={288} height={expanded ? 110 : 50} expanded={expanded} />
    <View className="h-full rounded-conversation-input-expanded bg-canvas" />
  </View>
)

export const shadowStates: ComponentStates = {
  name: 'RoundedGradientShadow',
  states: {
    'of a toast': () => <ToastShadow />,
    'of the message input': () => input(false),
    'of the message input as it grows': () => input(true),
  },
}
