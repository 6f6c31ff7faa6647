import type { ReactNode } from 'react'
import { View } from 'react-native'
import { SetupProgress } from './SetupProgress'
import { setupStyles } from './setupVisuals'

/** The way back, and how far the learner has come. */
export function SetupTopBar({ progress, children }: { progress?: number; children?: ReactNode }) {
  return (
    <View style={setupStyles.top}>
      {children}
      {progress !== undefined && (
        <View style={setupStyles.progressTrack}>
          <SetupProgress value={progress} />
        </View>
      )}
    </View>
  )
}
