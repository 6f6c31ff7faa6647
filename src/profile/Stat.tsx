import { useId } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { MetricValue } from './time/MetricValue'

export type StatProps = {
  label: string
  value: string
  annotation?: string
  /** It leads to a page of its own. */
  arrow?: boolean
  wide?: boolean
  /** Absent when it has nothing to unfold. */
  expanded?: boolean
  onPress?: () => void
}

export function Stat({ label, value, annotation, arrow, wide, expanded, onPress }: StatProps) {
  const valueId = useId()
  const box = cn('items-center gap-0.5 px-1 py-1', wide ? 'flex-[1.4]' : 'flex-1')
  const lines = (
    <>
      <View className="max-w-full flex-row items-center gap-1">
        <Text
          typography="caption"
          numberOfLines={1}
          adjustsFontSizeToFit
          className="shrink text-ink-secondary"
        >
          {label}
        </Text>
        {annotation && (
          <Text typography="micro" weight="semibold" className="text-known-text">
            {annotation}
          </Text>
        )}
        {expanded !== undefined && (
          <Chevron name={expanded ? 'nav.chevron-up' : 'nav.chevron-down'} />
        )}
      </View>
      {/* A new figure takes the place of the old one, and is not that one pushed aside. */}
      <View key={value} id={valueId} className="max-w-full flex-row items-center gap-0.5">
        <MetricValue value={value} />
        {arrow && <Chevron name="nav.chevron-right" />}
      </View>
    </>
  )
  if (!onPress) {
    const spoken = annotation ? value + t('，') + annotation : value
    return (
      <View accessible role="group" aria-label={label} aria-valuetext={spoken} className={box}>
        {lines}
      </View>
    )
  }
  return (
    <Control
      aria-label={label}
      aria-expanded={expanded}
      // Phones read a button's value, browsers only its description.
      {...{ 'aria-valuetext': value, 'aria-describedby': valueId }}
      onPress={onPress}
      className={box}
    >
      {lines}
    </Control>
  )
}

const Chevron = ({ name }: { name: BrandIconName }) => (
  <BrandIcon
    name={name}
    size={nativeVisualTokens.settingsCell.accessoryIconSize}
    className="text-ink-tertiary"
    aria-hidden
  />
)
