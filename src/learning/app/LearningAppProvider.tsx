import type { ReactNode } from 'react'
import { CourseProvider } from '@/course/content/CourseProvider'
import { resolveInterfaceLanguage } from '@/i18n/languages'
import { interfaceLanguage } from '@/i18n/translator'
import { useStartupHold } from '@/ui/startup/useStartupHold'
import { AuxiliaryDataProvider } from './AuxiliaryData'
import { FlowProvider } from './LearningFlow'
import { NavigationProvider } from './LearningNavigation'
import { SetupProvider, useLearningSetup } from './LearningSetup'

type UserLearningProps = {
  /** The route in front. */
  routePath: string
  /** Brings the main pages to the front, also when another route was opened in their place. */
  showShell: () => void
  children?: ReactNode
}

type LearningAppProviderProps = UserLearningProps & {
  /** Closes every screen that was opened over the main pages. */
  returnToShell: () => void
}

/** The learning state that every screen reads. It stands above the navigation stack. */
export function LearningAppProvider({ returnToShell, ...props }: LearningAppProviderProps) {
  return (
    <SetupProvider returnToShell={returnToShell}>
      <UserLearningProvider {...props} />
    </SetupProvider>
  )
}

/** Everything below begins anew with another learner or learning space. */
function UserLearningProvider({ routePath, showShell, children }: UserLearningProps) {
  const { session, learning, onboarding, accountLearning } = useLearningSetup()
  const isPending = learning
    ? // The setup is about to change the language, which mounts everything anew.
      resolveInterfaceLanguage(learning.supportLanguage) !== interfaceLanguage()
    : onboarding.loading || accountLearning.state.status === 'loading'
  const isHeld = useStartupHold(isPending)
  const scope = `${session?.user.id ?? 'anonymous'}:${learning?.scopeId ?? 'none'}`
  if (isHeld) return null
  return (
    <CourseProvider key={scope} scope={scope} startingPoint={onboarding.preferences.startingPoint}>
      <NavigationProvider routePath={routePath}>
        <FlowProvider showShell={showShell}>
          <AuxiliaryDataProvider routePath={routePath}>{children}</AuxiliaryDataProvider>
        </FlowProvider>
      </NavigationProvider>
    </CourseProvider>
  )
}
