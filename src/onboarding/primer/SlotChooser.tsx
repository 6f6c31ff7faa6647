/*
 * Offers the reminder times from REMINDER_SLOTS as a row of buttons and marks the one equal to the
 * time passed in. It keeps no choice of its own: a press goes to onChange, and the mark moves when
 * the parent passes the new time back.
 */
import { Pressable, View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import type { ReminderTime } from '@/onboarding/answers/magicAnswers'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { usePressLook } from '@/onboarding/setup/usePressLook'
import { REMINDER_SLOTS } from '@/settings/reminders/reminderPreferences'
import { cn } from '@/ui/classNames'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'

/**
 * Without onChange a press still gives its feedback but changes nothing.
 */
type Props = { time: ReminderTime; locale: string; onChange?: (time: ReminderTime) => void }

/**
 * The prop is renamed so that it doesn't clash with the time of each slot inside the map.
 */
export function SlotChooser({ time: chosen, locale, onChange }: Props) {
  // Called once for the whole row, since a hook must not run inside the map callback.
  const pressLook = usePressLook({ still: 'unchanged' })
  return (
    <View className="gap-2">
      <Text typography="caption" weight="semibold" className="text-center text-ink-secondary">
        {pickCopy(locale, 'Pick a daily reminder time', '选个每日轻提醒时段')}
      </Text>
      <View className="flex-row gap-2">
        {REMINDER_SLOTS.map(({ time, enLabel, zhLabel }) => {
          // A time that matches no slot leaves them all unmarked. Pressing the marked slot reports
          // the same time again.
          const selected = time === chosen
          return (
            <Pressable
              key={time}
              role="button"
              {...toggledState(selected)}
              testID={`notify-primer-slot-${time}`}
              onPressIn={() => triggerOnboardingFeedback('tick', `选择提醒时段 ${time}`)}
              onPress={() => onChange?.(time)}
              className={cn(
                'flex-1 items-center rounded-group border-2 bg-canvas py-2 shadow-card',
                selected ? 'border-action' : 'border-card-rim',
              )}
              style={({ pressed }) => pressed && pressLook}
            >
              <Text
                typography="body"
                weight={selected ? 'bold' : 'semibold'}
                className={cn(selected && 'text-action')}
              >
                {time}
              </Text>
              <Text
                typography="caption"
                className={selected ? 'text-action' : 'text-ink-secondary'}
              >
                {pickCopy(locale, enLabel, zhLabel)}
              </Text>
            </Pressable>
          )
        })}
      </View>
    </View>
  )
}
