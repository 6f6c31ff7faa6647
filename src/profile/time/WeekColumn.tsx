import { View } from 'react-native'
import { formatNumber, t } from '@/i18n/translator'
import type { LearningDay } from '@/learning/progress/learningDay'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { useSpokenHint } from '@/ui/useSpokenHint'
import { dayOfMonth, formatDay, narrowWeekday } from '../formatDay'
import { listeningLabel, MINUTE_MS } from './listeningLabel'

type WeekColumnProps = {
  day: LearningDay
  today: LearningDay
  ms: number
  /** The bar's height as a share of the plot's, from 0 to 1. */
  share: number
  plotHeight: number
  focused: boolean
  /** The day's goal was reached. */
  reached: boolean
  onPress: () => void
}

export const longDate = (day: LearningDay) =>
  formatDay(day, { month: 'long', day: 'numeric', weekday: 'long' })

export function WeekColumn(props: WeekColumnProps) {
  const { day, today, ms, plotHeight, focused, onPress } = props
  const { hintProps, hintText } = useSpokenHint(t('查看当天的学习时长'))
  return (
    <Control
      aria-label={spokenLabel(props)}
      {...hintProps}
      {...toggledState(focused)}
      disabled={day > today}
      onPress={onPress}
      className="flex-1"
    >
      <View className="items-center justify-end" style={{ height: plotHeight }}>
        {focused && (
          <View className="absolute inset-y-0 border-l border-dashed border-ink-quaternary" />
        )}
        {ms > 0 && <Bar {...props} />}
      </View>
      {hintText}
      <View className="min-h-11 items-center pt-1.5">
        <Text
          typography="caption"
          weight={focused || day === today ? 'bold' : 'regular'}
          className={focused ? 'text-ink' : 'text-ink-secondary'}
        >
          {day === today ? t('今天') : narrowWeekday(day)}
        </Text>
        <Text
          typography="micro"
          weight={focused ? 'bold' : 'regular'}
          className={cn('tabular-nums', focused ? 'text-ink' : 'text-ink-tertiary')}
        >
          {dayOfMonth(day)}
        </Text>
        {focused && <View className="mt-1 h-0.5 w-3.5 rounded-full bg-ink" />}
      </View>
    </Control>
  )
}

const Bar = ({ ms, share, focused }: WeekColumnProps) => (
  <>
    <View
      className="w-3.5 rounded-t-[4px] bg-activity-history"
      style={{ height: `${share * 100}%` }}
    />
    <View
      className={cn(
        'absolute max-w-full',
        focused && 'rounded-tag border border-rule bg-canvas px-1',
      )}
      style={{ bottom: `${share * 100 + 2}%` }}
    >
      <Text
        typography="micro"
        weight="bold"
        numberOfLines={1}
        adjustsFontSizeToFit
        className="tabular-nums"
      >
        {ms < MINUTE_MS ? '<1' : formatNumber(Math.floor(ms / MINUTE_MS))}
      </Text>
    </View>
  </>
)

function spokenLabel({ day, today, ms, reached }: WeekColumnProps): string {
  if (day > today) return `${longDate(day)}, ${t('尚未到来')}`
  const parts = [longDate(day), listeningLabel(ms), reached ? t('已完成') : t('未完成')]
  return (day === today ? [...parts, t('今天')] : parts).join(', ')
}
