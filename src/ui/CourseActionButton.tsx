import { Pressable, View } from 'react-native'
import { COURSE_FEEDBACK } from './courseFeedback'
import { useHapticScope } from './haptics'
import { Text } from './Text'
import { cn } from './classNames'

export type CourseActionTone = 'action' | 'secondary' | 'correct' | 'incorrect'

export type CourseActionProps = {
  label: string
  testID?: string
  disabled?: boolean
  tone?: CourseActionTone
  /** Sounds in place of the vibration, the moment the finger touches. */
  onPressInSound?: () => void
  onPress: () => void
}

type Look = { lip: string; face: string; label: string; shaded: boolean }

const DISABLED: Look = {
  lip: 'bg-fill',
  face: 'bg-fill',
  label: 'text-ink-tertiary',
  shaded: false,
}

const LOOKS: Record<CourseActionTone, Look> = {
  action: {
    lip: 'bg-action',
    face: 'bg-action',
    label: 'text-action-foreground',
    shaded: true,
  },
  secondary: {
    lip: 'bg-rule',
    face: 'border border-card-rim bg-canvas',
    label: 'text-ink',
    shaded: false,
  },
  correct: { lip: 'bg-known', face: 'bg-known', label: 'text-known-foreground', shaded: true },
  incorrect: { lip: 'bg-danger', face: 'bg-danger', label: 'text-danger-foreground', shaded: true },
}

const { buttonHeight, buttonRadius, buttonLip, buttonTextSize } = COURSE_FEEDBACK

/** A coloured face on a darker lip. It sinks, and is felt, the moment the finger touches. */
export function CourseAction({
  label,
  testID,
  disabled = false,
  tone = 'action',
  onPressInSound,
  onPress,
}: CourseActionProps) {
  const haptics = useHapticScope(!disabled)
  const look = disabled ? DISABLED : (LOOKS[tone] ?? LOOKS.action)
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      testID={testID}
      onPressIn={() => {
        if (onPressInSound) onPressInSound()
        else haptics.capture().emit('action', 'course-action')
      }}
      onPress={onPress}
      className={cn('w-full overflow-hidden', look.lip)}
      style={{ height: buttonHeight, borderRadius: buttonRadius }}
    >
      {({ pressed }) => (
        <>
          {look.shaded && <View className="absolute inset-0 bg-shadow-ink/20" />}
          <View
            testID={testID && `${testID}-face`}
            className={cn('items-center justify-center', look.face)}
            style={{
              height: buttonHeight - buttonLip,
              borderRadius: buttonRadius,
              transform: [{ translateY: pressed && !disabled ? buttonLip : 0 }],
            }}
          >
            <Text
              weight="bold"
              numberOfLines={1}
              adjustsFontSizeToFit
              // Browsers can't shrink a text, and break it instead.
              className={cn('px-4 text-center web:whitespace-normal!', look.label)}
              style={{ fontSize: buttonTextSize, includeFontPadding: false }}
            >
              {label}
            </Text>
          </View>
        </>
      )}
    </Pressable>
  )
}
