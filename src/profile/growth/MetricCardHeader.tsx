/*
 * Draws the top row of a card: an icon and a title in one accent colour, then whatever the caller
 * puts at the end. Screen readers skip the icon and meet the title as a heading of level 2.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

type MetricCardHeaderProps = {
  icon: BrandIconName
  title: string
  accentClass: string
  /**
   * Sits at the right edge, because the title takes the free width.
   */
  trailing?: ReactNode
}

export const MetricCardHeader = ({ icon, title, accentClass, trailing }: MetricCardHeaderProps) => (
  <View className="flex-row items-center gap-1.5">
    <BrandIcon
      name={icon}
      size={nativeVisualTokens.settingsCell.iconSize}
      weight="fill"
      className={accentClass}
      aria-hidden
    />
    <Text
      typography="caption"
      weight="semibold"
      role="heading"
      aria-level={2}
      className={cn('flex-1', accentClass)}
    >
      {title}
    </Text>
    {trailing}
  </View>
)
