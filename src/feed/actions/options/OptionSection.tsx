import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Hairline } from '@/ui/Hairline'

/** Set in and ruled like a row of the sheet. */
export function OptionSection({ children }: { children: ReactNode }) {
  return (
    <View className="px-4">
      <View className="gap-1.5 pb-2.5 pt-3.5">{children}</View>
      <Hairline />
    </View>
  )
}
