/*
 * Puts a label and an optional arrow on a `RaisedButton`, in one of three colour sets. The tone
 * picks the classes of lip, face and ink together, and the press handling is left to the raised
 * button.
 */
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { RaisedButton } from './RaisedButton'

/**
 * The keys are also the type of the `tone` prop, so a set added here can be used by callers at
 * once. Each needs all three classes.
 */
const TONES = {
  primary: { lip: 'bg-path-node-active-depth', face: 'bg-action', ink: 'text-action-foreground' },
  soft: { lip: 'bg-action/30', face: 'bg-action-soft', ink: 'text-learning' },
  secondary: { lip: 'bg-rule', face: 'border border-rule bg-sheet', ink: 'text-ink' },
}

type TactileStageButtonProps = {
  testID: string
  label: string
  tone: keyof typeof TONES
  showArrow: boolean
  onPress: () => void
}

const { ctaRadius, arrowIconSize } = COURSE_PATH_LAYOUT.nextStage

export function TactileStageButton({ label, tone, showArrow, ...button }: TactileStageButtonProps) {
  const { lip, face, ink } = TONES[tone]
  // `button` carries `testID` and `onPress` through unchanged. The arrow doesn't shrink but the
  // label may, so a long label wraps and leaves the arrow whole.
  return (
    <RaisedButton {...button} lip={lip} face={cn('px-4', face)} radius={ctaRadius}>
      <Text typography="label" weight="bold" className={cn('shrink text-center', ink)}>
        {label}
      </Text>
      {showArrow && (
        <BrandIcon
          name="action.next"
          size={arrowIconSize}
          className={cn('shrink-0', ink)}
          aria-hidden
        />
      )}
    </RaisedButton>
  )
}
