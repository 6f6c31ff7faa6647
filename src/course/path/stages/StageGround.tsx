import { View } from 'react-native'
import { cn } from '@/ui/classNames'

type StageGroundProps = {
  width: number
  height: number
  right: number
  sunk: number
  tinted: boolean
}

/** The hill that a stage's picture stands on. Its band cuts it off. */
export function StageGround({ width, height, right, sunk, tinted }: StageGroundProps) {
  return (
    <View
      className={cn('absolute', tinted ? 'bg-action/15' : 'bg-rule')}
      style={{ width, height, right, bottom: -sunk, borderRadius: '50%' }}
    />
  )
}
