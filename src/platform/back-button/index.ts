import { BackHandler } from 'react-native'
import type { BackButton } from './contract'

export const backButton: BackButton = {
  consume(onPress) {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      onPress()
      return true
    })
    return () => subscription.remove()
  },
}
