import { memo } from 'react'
import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { HeatmapDay, LearningGrowthSnapshot } from '@/learning/growth/LearningGrowthSnapshot'
import type { LearningDay } from '@/learning/progress/learningDay'
import { cn } from '@/ui/classNames'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { formatDay } from '../formatDay'
import { listeningLabel } from '../time/listeningLabel'
import { Metric } from './Metric'

type HeatmapProps = {
  growth: LearningGrowthSnapshot
  selected: LearningDay | null
  onSelect: (day: LearningDay | null) => void
}

const { heatmapGap, heatmapCellRadius, heatmapFutureOpacity } = nativeVisualTokens.growthDashboard

const LEVELS = [
  'bg-heatmap-empty',
  'bg-heatmap-l1',
  'bg-heatmap-l2',
  'bg-heatmap-l3',
  'bg-heatmap-l4',
]

export function Heatmap({ growth, selected, onSelect }: HeatmapProps) {
  const { heatmapWeeks, heatmapActiveDays: count, heatmapTotalMs, today } = growth
  const shown = heatmapWeeks.flat().find(({ day }) => day === selected)
  return (
    <>
      <View className="flex-row items-baseline justify-between">
        <Metric size="hero" value={count} unit={t('天', { count })} />
        <Text typography="caption" className="text-ink-tertiary tabular-nums">
          {heatmapTotalMs > 0 ? listeningLabel(heatmapTotalMs) : t('0分钟')}
        </Text>
      </View>
      <View className="flex-row" style={{ gap: heatmapGap }}>
        {heatmapWeeks.map((week, column) => (
          <View key={column} className="flex-1" style={{ gap: heatmapGap }}>
            {week.map((cell) => (
              <Cell
                key={cell.day}
                cell={cell}
                isToday={cell.day === today}
                isSelected={cell === shown && !cell.future}
                onSelect={onSelect}
              />
            ))}
          </View>
        ))}
      </View>
      {shown && (
        <Text
          typography="caption"
          numberOfLines={1}
          aria-live="polite"
          className="text-ink-secondary"
        >
          {[formatDay(shown.day, { month: 'numeric', day: 'numeric' }), ...activityOf(shown)].join(
            ' · ',
          )}
        </Text>
      )}
    </>
  )
}

type CellProps = Pick<HeatmapProps, 'onSelect'> & {
  cell: HeatmapDay
  isToday: boolean
  isSelected: boolean
}

const Cell = memo(function Cell({ cell, isToday, isSelected, onSelect }: CellProps) {
  useTranslation()
  const { day, intensity, future } = cell
  return (
    <Pressable
      role="button"
      aria-label={`${day} ${intensity > 0 ? t('活跃') : t('未学习')}`}
      {...toggledState(isSelected)}
      disabled={future}
      // Or a keyboard would stop at each of 84 days on its way to what follows.
      tabIndex={intensity > 0 || isToday ? 0 : -1}
      onPress={() => onSelect(isSelected ? null : day)}
      className={cn(
        'aspect-square',
        LEVELS[intensity],
        isToday && 'border border-action',
        isSelected && 'border border-ink',
      )}
      style={{ borderRadius: heatmapCellRadius, opacity: future ? heatmapFutureOpacity : 1 }}
    />
  )
})

function activityOf({ intensity, studyMs, newWords, reviewedWords }: HeatmapDay): string[] {
  if (intensity === 0) return [t('休息')]
  const items = [
    studyMs > 0 && listeningLabel(studyMs),
    newWords > 0 && t('+{{count}}词', { count: newWords }),
    reviewedWords > 0 && t('复{{count}}', { count: reviewedWords }),
  ].filter((item) => item !== false)
  return items.length > 0 ? items : [t('已达标')]
}
