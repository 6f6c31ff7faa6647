/*
 * Shows a labelled value between a minus and a plus button. The row doesn't know how values are
 * ordered: the caller passes the neighbouring steps and the finished text, and a press reports the
 * chosen step through `onChange`. A missing step travels down as a missing `onPress`, which
 * disables the button and dims its sign.
 */
import { Pressable, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import type { Steps } from './dayPlan'

/**
 * `Value` may include null as a real step, as the review cap does for no limit. Only undefined
 * says that there is no step on that side.
 */
type PlanStepperRowProps<Value> = {
  label: string
  valueText: string
  steps: Steps<Value>
  decrementLabel: string
  incrementLabel: string
  /** The row goes on showing the old value until it is given the new one. */
  onChange: (value: Value) => void
  testID: string
  /** What the ids of the value and the two buttons begin with. */
  partsTestID: string
}

export function PlanStepperRow<Value>(props: PlanStepperRowProps<Value>) {
  const { label, valueText, steps, onChange, testID, partsTestID } = props
  // The test has to be for undefined and not for a falsy value. From a cap of 50 the higher step
  // is null, and plus must still call `onChange(null)`. From null there is no higher step, so plus
  // gets no handler.
  const stepTo = (value: Value | undefined) =>
    value === undefined ? undefined : () => onChange(value)
  return (
    <View testID={testID} className="min-h-13 flex-row items-center justify-between gap-3">
      <Text typography="body" weight="medium" className="shrink">
        {label}
      </Text>
      <View className="flex-row items-center rounded-full bg-sheet p-0.5">
        <StepperButton
          kind="minus"
          label={props.decrementLabel}
          testID={`${partsTestID}-decrement`}
          onPress={stepTo(steps.lower)}
        />
        <Text
          testID={`${partsTestID}-value`}
          aria-live="polite"
          typography="detail"
          weight="semibold"
          className="min-w-20 text-center tabular-nums"
        >
          {valueText}
        </Text>
        <StepperButton
          kind="plus"
          label={props.incrementLabel}
          testID={`${partsTestID}-increment`}
          onPress={stepTo(steps.higher)}
        />
      </View>
    </View>
  )
}

/**
 * Both paths are drawn in a box of 256 units and run from 48 to 208, which centres them on 128.
 */
const SIGNS = { minus: 'M48 128 H208', plus: 'M48 128 H208 M128 48 V208' }
type Sign = keyof typeof SIGNS

/**
 * Disabled follows from the missing handler, so the two can't disagree. With Tailwind's usual
 * scale the button is 28 wide, and the slop of 8 on each side brings the touch area to 44.
 */
function StepperButton(props: { kind: Sign; label: string; testID: string; onPress?: () => void }) {
  const disabled = !props.onPress
  return (
    <Pressable
      testID={props.testID}
      role="button"
      aria-label={props.label}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={8}
      onPress={props.onPress}
      className="size-7 items-center justify-center rounded-full bg-canvas"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
    >
      <StepperGlyph kind={props.kind} disabled={disabled} />
    </Pressable>
  )
}

function StepperGlyph({ kind, disabled }: { kind: Sign; disabled: boolean }) {
  const color = useThemeColor(disabled ? 'ink-quaternary' : 'ink')
  return (
    <Svg width={13} height={13} viewBox="0 0 256 256" aria-hidden>
      <Path d={SIGNS[kind]} stroke={color} strokeWidth={24} strokeLinecap="round" />
    </Svg>
  )
}
