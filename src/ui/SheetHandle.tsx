import { View } from 'react-native'
import { cn } from './classNames'

/** The short bar at the top of a sheet. */
export const SheetHandle = ({ className }: { className?: string }) => (
  <View
    className={cn(
      'h-sheet-indicator-height w-sheet-indicator-width self-center rounded-full bg-rule',
      className,
    )}
  />
)
