import type { ReactNode } from 'react'
import { NavigationProvider } from './LearningNavigation'
import { SetupProvider, useLearningSetup } from './LearningSetup'

type LearningAppProviderProps = {
  /** The route in front. */
  routePath: string
  /** Closes every screen that was opened over the main pages. */
  returnToShell: () => void
  children?: ReactNode
}

/** The learning state that every screen reads. It stands above the navigation stack. */
export function LearningAppProvider({ returnToShell, ...props }: LearningAppProviderProps) {
  return (
    <SetupProvider returnToShell={returnToShell}>
      <AccountNavigation {...props} />
    </SetupProvider>
  )
}

function AccountNavigation(props: { routePath: string; children?: ReactNode }) {
  const userId = useLearningSetup().session?.user.id
  return <NavigationProvider key={userId ?? 'anonymous'} {...props} />
}
