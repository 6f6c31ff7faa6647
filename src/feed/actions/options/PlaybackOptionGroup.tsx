import { View } from 'react-native'
import { t, useTranslation, type SourceText } from '@/i18n/translator'
import { Chip } from '@/ui/Chip'
import { Text } from '@/ui/Text'
import { OptionSection } from './OptionSection'

type OptionChipsProps<Value> = {
  label: string
  options: readonly { value: Value; label: SourceText }[]
  value: Value
  onChange: (value: Value) => void
}

export const SUBTITLE_MODE_OPTIONS = [
  { value: 'bilingual', label: '双语' },
  { value: 'target', label: '字幕模式·字幕' },
  { value: 'none', label: '无字幕' },
] as const

export function PlaybackOptionGroup<Value extends string>(props: OptionChipsProps<Value>) {
  return (
    <OptionSection>
      <Text typography="body">{props.label}</Text>
      <OptionChips {...props} />
    </OptionSection>
  )
}

export function OptionChips<Value extends string>(props: OptionChipsProps<Value>) {
  useTranslation()
  const { label, options, value, onChange } = props
  return (
    <View role="group" aria-label={label} className="flex-row flex-wrap gap-x-2">
      {options.map((option) => (
        <Chip
          key={option.value}
          label={t(option.label)}
          accessibilityLabel={`${label} ${t(option.label)}`}
          selected={option.value === value}
          onPress={() => option.value !== value && onChange(option.value)}
        />
      ))}
    </View>
  )
}
