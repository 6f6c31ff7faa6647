import type { ReactNode } from 'react'
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context'

type AppSafeAreaProps = { children?: ReactNode; modal?: boolean }

/** A modal window is a window of its own, where the insets of the root don't reach. */
export function AppSafeArea({ children, modal = false }: AppSafeAreaProps) {
  if (!modal) return children
  return <SafeAreaProvider initialMetrics={initialWindowMetrics}>{children}</SafeAreaProvider>
}
