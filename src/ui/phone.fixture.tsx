import type { PropsWithChildren } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'

const INSETS = { top: 24, right: 0, bottom: 16, left: 0 }

/** For tests of whole screens, which ask how much of the display is theirs. */
export const Phone = ({ children }: PropsWithChildren) => (
  <SafeAreaInsetsContext value={INSETS}>{children}</SafeAreaInsetsContext>
)
