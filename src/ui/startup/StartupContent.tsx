import { useLayoutEffect, useState } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { isStartupReleased, releaseStartup } from './startup'

type StartupContentProps = {
  children?: ReactNode
  /** False while the screen still waits for something that the learner should not see missing. */
  ready?: boolean
}

/** Wraps a screen that ends the start-up once it stands there finished. */
export function StartupContent({ children, ready = true }: StartupContentProps) {
  const [laidOut, setLaidOut] = useState(false)
  useLayoutEffect(() => {
    if (ready && laidOut && !isStartupReleased()) releaseStartup()
  }, [ready, laidOut])
  return (
    <View className="flex-1" onLayout={() => setLaidOut(true)}>
      {children}
    </View>
  )
}
