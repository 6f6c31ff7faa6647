import { createContext, useContext, useSyncExternalStore } from 'react'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { debugFail } from '@/lib/telemetry/debugLog'
import { Image } from '@/platform/image'
import { hideNativeSplash, isStartupReleased, subscribeStartup } from './startup'
import { startupArtwork } from './startupArtwork'

type StartupSurfaceProps = {
  children?: ReactNode
  /** A screen that blocks the start, above the picture. */
  overlay?: ReactNode
}

/** Stands in for the application while a screen blocks it. */
export const StandInContext = createContext<ReactNode>(null)

/** Draws the start-up picture over screens that are still being built. */
export function StartupSurface({ children, overlay }: StartupSurfaceProps) {
  const released = useSyncExternalStore(subscribeStartup, isStartupReleased, isStartupReleased)
  const standIn = useContext(StandInContext)
  return (
    <View className="flex-1">
      {children ?? standIn}
      {!released && <StartupArtwork />}
      {overlay}
    </View>
  )
}

function StartupArtwork() {
  return (
    <View testID="startup-artwork" className="absolute inset-0 bg-launch-surface" aria-hidden>
      <Image
        source={startupArtwork}
        fit="cover"
        style={StyleSheet.absoluteFill}
        onDisplay={hideNativeSplash}
        onError={() => {
          debugFail('startup', 'startup artwork failed')
          hideNativeSplash() // the plain launch colour is still better than waiting
        }}
      />
    </View>
  )
}
