/*
 * Gives a View the shared card look, to which a caller's classes are added.
 */
import { View, type ViewProps } from 'react-native'
import { cn } from '@/ui/classNames'

export const CARD =
  'gap-3 rounded-group border-[0.5px] border-card-rim bg-canvas p-card shadow-card'

export const Card = ({ className, ...view }: ViewProps) => (
  <View {...view} className={cn(CARD, className)} />
)
