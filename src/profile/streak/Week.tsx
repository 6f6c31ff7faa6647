import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { startOfWeek, weekFrom, type LearningDay } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { dayOfMonth, narrowWeekday } from '../formatDay'

type WeekProps = { data: StreakProjection; start?: LearningDay }

export function Week({ data, start = startOfWeek(data.today) }: WeekProps) {
  useTranslation()
  return (
    <View className="flex-row">
      {weekFrom(start).map((day) => (
        <Day key={day} day={day} reached={data.days.includes(day)} isToday={day === data.today} />
      ))}
    </View>
  )
}

function Day({ day, reached, isToday }: { day: LearningDay; reached: boolean; isToday: boolean }) {
  const unreached = isToday ? t('今天尚未完成') : t('未完成')
  return (
    <View
      accessible
      role="img"
      aria-label={`${day} ${reached ? t('已完成') : unreached}`}
      className="flex-1 items-center gap-1.5"
    >
      <Text typography="caption" className="text-ink-tertiary">
        {narrowWeekday(day)}
      </Text>
      <View
        className={cn(
          'size-8 items-center justify-center rounded-full',
          reached ? 'bg-action' : 'bg-canvas',
          isToday && 'border border-action-text',
        )}
      >
        <Text
          typography="detail"
          weight={reached ? 'bold' : 'medium'}
          className={reached ? 'text-action-foreground' : 'text-ink-secondary tabular-nums'}
        >
          {reached ? '✓' : dayOfMonth(day)}
        </Text>
      </View>
    </View>
  )
}
