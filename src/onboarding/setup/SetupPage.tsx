import type { ReactNode } from 'react'
import { View } from 'react-native'
import { AppStatusBar } from '@/ui/AppStatusBar'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { setupStyles } from './setupVisuals'

type Props = { ground?: 'sheet' | 'canvas'; testID?: string; children?: ReactNode }

/** A whole screen of onboarding: inside the safe area, and inset at the sides. */
export function SetupPage({ ground = 'sheet', testID, children }: Props) {
  return (
    <SafeAreaView
      testID={testID}
      className={ground === 'sheet' ? 'flex-1 bg-sheet' : 'flex-1 bg-canvas'}
    >
      <AppStatusBar content={nativeVisualTokens.statusBar.canvas} />
      <View style={setupStyles.page}>{children}</View>
    </SafeAreaView>
  )
}
