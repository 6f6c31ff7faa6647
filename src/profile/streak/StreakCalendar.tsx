/*
 * Shows the streak one month at a time, with buttons to page through the months. The month is
 * either the learner's choice or derived from `data.today`, and monthGrid turns it and the data
 * into rows of cells for CalendarDay. The chosen month is the only state; the rest is worked out
 * at render.
 */
import { useState } from 'react'
import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { startOfWeek, weekFrom } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { Card } from '../Card'
import { narrowWeekday } from '../formatDay'
import { CalendarDay } from './CalendarDay'
import { monthGrid, monthOf, monthTitle, shiftMonth, type Month } from './monthGrid'

export function StreakCalendar({ data }: { data: StreakProjection }) {
  useTranslation()
  // Until the learner turns a page, it follows today into a new month.
  const [chosen, choose] = useState<Month>()
  // In June the first press back stores May, and a press forward then stores June as a choice.
  // Forward is disabled from today's month on, so the buttons lead to no later month.
  const month = chosen ?? monthOf(data.today)
  // The weekday heads come from today's week whatever month is shown, since the order of weekdays
  // is the same in each. `cell.day` is the key, so blank cells too need days that differ within
  // their week.
  return (
    <Card>
      <View className="flex-row items-center justify-between">
        <MonthButton
          icon="nav.chevron-left"
          label={t('上个月')}
          onPress={() => choose(shiftMonth(month, -1))}
        />
        <Text typography="title" weight="bold" aria-live="polite" className="tabular-nums">
          {monthTitle(month)}
        </Text>
        <MonthButton
          icon="nav.chevron-right"
          label={t('下个月')}
          disabled={month >= monthOf(data.today)}
          onPress={() => choose(shiftMonth(month, 1))}
        />
      </View>
      <View aria-hidden className="flex-row">
        {weekFrom(startOfWeek(data.today)).map((day) => (
          <Text key={day} typography="caption" className="flex-1 text-center text-ink-tertiary">
            {narrowWeekday(day)}
          </Text>
        ))}
      </View>
      <View className="gap-0.5">
        {monthGrid(month, data).map((week, row) => (
          <View key={row} className="flex-row">
            {week.map((cell) => (
              <CalendarDay key={cell.day} {...cell} />
            ))}
          </View>
        ))}
      </View>
    </Card>
  )
}

type MonthButtonProps = {
  icon: BrandIconName
  label: string
  /**
   * Goes to the Pressable, which then ignores presses, and to `pressOpacity` for the look.
   */
  disabled?: boolean
  onPress: () => void
}

const MonthButton = ({ icon, label, disabled = false, onPress }: MonthButtonProps) => (
  <Pressable
    role="button"
    aria-label={label}
    disabled={disabled}
    onPress={onPress}
    className="size-10 items-center justify-center rounded-full bg-fill"
    style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
  >
    <BrandIcon name={icon} weight="bold" size={nativeVisualTokens.iconSize.ui} aria-hidden />
  </Pressable>
)
