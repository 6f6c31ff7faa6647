import { View } from 'react-native'
import { t, type SourceText } from '@/i18n/translator'
import { Chip } from '@/ui/Chip'
import { Text } from '@/ui/Text'
import { TabBar } from '../controls/TabBar'
import {
  WORD_DAY_LABELS,
  WORD_PROGRESS_LABELS,
  type WordDayFilter,
  type WordProgressFilter,
} from '../rows/wordLabels'

export function WordStatusTabs({
  filter,
  onFilter,
}: {
  filter: WordProgressFilter
  onFilter: (filter: WordProgressFilter) => void
}) {
  return (
    <TabBar
      items={choicesOf(WORD_PROGRESS_LABELS, t('掌握进度'))}
      selected={filter}
      onChange={onFilter}
    />
  )
}

export function WordProgressFilters({
  day,
  onDay,
}: {
  day: WordDayFilter
  onDay: (day: WordDayFilter) => void
}) {
  return (
    <View className="px-page">
      <Text typography="caption" weight="semibold" className="text-ink-tertiary">
        {t('今日记录')}
      </Text>
      <View className="flex-row flex-wrap gap-x-2">
        {choicesOf(WORD_DAY_LABELS, t('今日记录')).map(({ key, ...labels }) => (
          <Chip key={key} {...labels} selected={key === day} onPress={() => onDay(key)} />
        ))}
      </View>
    </View>
  )
}

function choicesOf<Key extends string>(labels: Record<Key, SourceText>, group: string) {
  return (Object.keys(labels) as Key[]).map((key) => {
    const label = t(labels[key])
    return { key, label, accessibilityLabel: group + t('：') + label }
  })
}
