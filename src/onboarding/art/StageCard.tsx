import type { ReactNode } from 'react'
import { View } from 'react-native'
import { cn } from '@/ui/classNames'
import { TextScaleContext } from '@/ui/Text'

type Props = { height: number; className: string; testID?: string; children: ReactNode }

/** The card on which an answer is illustrated. Its height stays, so the answers below it never move. */
export function StageCard({ height, className, testID, children }: Props) {
  return (
    <View
      testID={testID}
      className={cn(
        'w-full overflow-hidden rounded-sheet border-[0.5px] border-card-rim bg-canvas shadow-card',
        className,
      )}
      style={{ height }}
    >
      <TextScaleContext value={1}>{children}</TextScaleContext>
    </View>
  )
}
