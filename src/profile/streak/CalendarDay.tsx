/*
 * Draws one cell of the month grid: the day's number in a circle whose look follows its mark, over
 * bands that tie it to its neighbours. LOOKS holds the colours, weight and spoken state for each
 * mark but the blank one, which returns early.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { Text, type TextWeight } from '@/ui/Text'
import { dayOfMonth } from '../formatDay'
import type { DayMark, MonthCell } from './monthGrid'

type Look = { circle?: string; ink: string; weight: TextWeight; state: () => string }

/**
 * A function, like each `state`, so that the text is translated at render and not once when the
 * module loads.
 */
const done = () => t('已完成')
const LOOKS: Record<Exclude<DayMark, 'blank'>, Look> = {
  'today-lit': {
    circle: 'size-8 bg-action',
    ink: 'text-action-foreground',
    weight: 'bold',
    state: () => `${t('今天')} ${done()}`,
  },
  today: {
    circle: 'border-2 border-action bg-action-soft',
    ink: 'text-action-text',
    weight: 'bold',
    state: () => `${t('今天')} ${t('未完成')}`,
  },
  lit: { circle: 'bg-action', ink: 'text-action-foreground', weight: 'semibold', state: done },
  carried: { circle: 'bg-action-soft', ink: 'text-action-text', weight: 'semibold', state: done },
  missed: { ink: 'text-ink-secondary', weight: 'medium', state: () => t('未完成') },
  future: { ink: 'text-ink-quaternary', weight: 'regular', state: () => t('尚未到来') },
}

export function CalendarDay({ day, mark, joinsLeft, joinsRight }: MonthCell) {
  // Keeps the height and flex of a real day, so that the rest of the row stays in its columns.
  if (mark === 'blank') return <View className="min-h-11 flex-1" />
  // Bands, ring and circle are painted in this order. A band covers half the cell, so two joined
  // neighbours meet in an unbroken strip; the ring's canvas fill hides it around today's circle.
  const { circle, ink, weight, state } = LOOKS[mark]
  return (
    <View
      accessible
      role="img"
      aria-label={`${day} ${state()}`}
      className="min-h-11 flex-1 items-center justify-center"
    >
      {joinsLeft && <View className="absolute left-0 h-9 w-1/2 bg-action-soft" />}
      {joinsRight && <View className="absolute right-0 h-9 w-1/2 bg-action-soft" />}
      {mark === 'today-lit' && (
        <View className="absolute size-11 rounded-full border-2 border-action bg-canvas" />
      )}
      <View className={cn('size-9 items-center justify-center rounded-full', circle)}>
        <Text typography="body" weight={weight} className={cn('tabular-nums', ink)}>
          {dayOfMonth(day)}
        </Text>
      </View>
    </View>
  )
}
