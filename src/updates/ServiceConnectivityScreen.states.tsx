/*
 * Gives the component gallery the connectivity screen in its two looks, idle and checking, in a
 * box of fixed height and with a recheck that does nothing.
 */
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { ServiceConnectivityScreen } from './ServiceConnectivityScreen'

const screen = (checking: boolean) => (
  <View className="-mx-page h-[480px]">
    <ServiceConnectivityScreen checking={checking} onRecheck={() => {}} />
  </View>
)

export const serviceConnectivityStates: ComponentStates = {
  name: 'ServiceConnectivityScreen',
  states: { waiting: () => screen(false), checking: () => screen(true) },
}
