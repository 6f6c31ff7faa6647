import { useState, type ReactNode } from 'react'
import { View } from 'react-native'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { hiddenOpacity, visibleOpacity } = nativeVisualTokens.clipSurface
/** Wider than any line, so that nothing wraps. */
const UNBOUNDED_WIDTH = 8000

/** Keeps its content on one centred line, and shrinks it when it is too wide. */
export function FittedLine({ children }: { children: ReactNode }) {
  const [available, setAvailable] = useState(0)
  const [natural, setNatural] = useState({ width: 0, height: 0 })
  const isMeasured = natural.width > 0
  const scale = isMeasured && available > 0 ? Math.min(1, available / natural.width) : 1
  return (
    <View
      className="pointer-events-box-none w-full overflow-hidden"
      style={{ height: natural.height * scale }}
      onLayout={({ nativeEvent }) => setAvailable(nativeEvent.layout.width)}
    >
      <View
        className="pointer-events-box-none absolute top-0 items-start"
        style={{
          width: UNBOUNDED_WIDTH,
          left: Math.max(0, (available - natural.width * scale) / 2),
          opacity: isMeasured ? visibleOpacity : hiddenOpacity,
          transform: [{ scale }],
          transformOrigin: 'top left',
        }}
      >
        <View onLayout={({ nativeEvent }) => setNatural(nativeEvent.layout)}>{children}</View>
      </View>
    </View>
  )
}
