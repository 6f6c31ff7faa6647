import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { NetworkUnavailableError } from '@/lib/errors/requestErrors'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { FailurePage, type FailurePageProps } from './FailurePage'
import { ServiceErrorScreen } from './ServiceErrorScreen'

const nothing = () => {}
const phone = 'h-[560px] -mx-page'
const page = (props: Partial<FailurePageProps>) => (
  <View className={phone}>
    <FailurePage title={t('界面发生错误，请重试。')} onRetry={nothing} {...props} />
  </View>
)

export const failurePageStates: ComponentStates = {
  name: 'FailurePage',
  states: {
    'with a title alone': () => page({}),
    'with everything, too long': () =>
      page({
        title: 'The lesson that you opened on another device could not be loaded',
        description:
          'Your progress is safe. We try again as soon as the connection is back; until then you can go on with the words that you have saved.',
        actionLabel: 'Try again now',
        secondary: { label: 'Back to the path', onPress: nothing },
      }),
  },
}

export const serviceErrorStates: ComponentStates = {
  name: 'ServiceErrorScreen',
  states: {
    'without a network': () => (
      <View className={phone}>
        <ServiceErrorScreen error={new NetworkUnavailableError()} onRetry={nothing} />
      </View>
    ),
    'for somebody who is signed in': () => (
      <View className={phone}>
        <ServiceErrorScreen error={new Error('x')} onRetry={nothing} onSignOut={nothing} />
      </View>
    ),
  },
}
