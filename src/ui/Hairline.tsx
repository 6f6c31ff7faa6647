import { StyleSheet, View } from 'react-native'
import { cn } from './classNames'

/** The thinnest line that the screen can draw between two rows. */
export function Hairline({ className }: { className?: string }) {
  return <View className={cn('bg-rule', className)} style={{ height: StyleSheet.hairlineWidth }} />
}
