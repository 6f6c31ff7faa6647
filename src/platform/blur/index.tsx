import { BlurTargetView, BlurView } from 'expo-blur'
import { useRef, type ComponentRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { BlurredView } from './contract'

export const Blurred: BlurredView = ({ intensity, children }) => {
  const target = useRef<ComponentRef<typeof View>>(null)
  return (
    <View>
      <BlurTargetView ref={target}>{children}</BlurTargetView>
      <BlurView
        blurTarget={target}
        intensity={intensity}
        tint="light"
        blurMethod="dimezisBlurViewSdk31Plus" // older versions of Android get a plain veil
        style={StyleSheet.absoluteFill}
      />
    </View>
  )
}
