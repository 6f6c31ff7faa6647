/*
 * Keeps an otherwise empty page on screen, and fills it with a listening fox and a retry notice
 * once there is an error.
 */
import { View } from 'react-native'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { RetryNotice } from '@/onboarding/setup/RetryNotice'
import { SetupPage } from '@/onboarding/setup/SetupPage'
import { setupStyles, setupVisuals } from '@/onboarding/setup/setupVisuals'

/** Seen for as long as one save takes, unless something holds the learner up. */
export function PlanAccepted({ error, onRetry }: { error: string | null; onRetry: () => void }) {
  // The test is against null, not truthiness: any string, even an empty one, brings up the fox and
  // the notice.
  return (
    <SetupPage>
      {error !== null && (
        <View style={setupStyles.center}>
          <OnboardingFox mood="listen" size={setupVisuals.heroFoxSize} />
          <View style={setupStyles.stacked}>
            <RetryNotice error={error} onRetry={onRetry} />
          </View>
        </View>
      )}
    </SetupPage>
  )
}
