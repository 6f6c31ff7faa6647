/*
 * Draws one answer card that works as a radio or, with multiSelect, as a checkbox. The card holds
 * no selection: it shows what the screen passes in and reports presses through onPress. Its right
 * edge is left to TrailingMark, which reads the same props, so the two must agree on where the
 * badge goes: beside the title on an open card, at the right edge on a locked one.
 */
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useSpokenHint } from '@/ui/useSpokenHint'
import { SetupText } from './SetupText'
import { setupStyles, setupVisuals } from './setupVisuals'
import { usePressLook } from './usePressLook'

export type SetupOptionCardProps = {
  title: string
  detail?: string
  leading?: ReactNode
  badge?: string
  /** Stands in the place of the radio or the checkbox. */
  rightText?: string
  selected: boolean
  multiSelect?: boolean
  /**
   * Blocks presses just as disabled does, but also changes the look and moves the badge. Disabled
   * alone keeps the normal look.
   */
  locked?: boolean
  disabled?: boolean
  /** Its title may take two lines. */
  compact?: boolean
  onPress?: () => void
  testID?: string
}

/**
 * The border has the same width in every state. A locked card makes it transparent instead of
 * removing it, so the content doesn't shift.
 */
const BOX = { minHeight: 58, paddingVertical: 10, borderWidth: setupVisuals.border }
const MARK_SIZE = nativeVisualTokens.iconSize.micro

/** One answer to a question. The screen decides whether it is selected. */
export function SetupOptionCard(props: SetupOptionCardProps) {
  const { title, detail, leading, badge, selected, multiSelect, locked, compact } = props
  const pressLook = usePressLook({ still: 'dimmed' })
  // The aria-label below gives a screen reader the title alone, so the detail is passed on as a
  // hint.
  const { hintProps, hintText } = useSpokenHint(detail)
  // Boolean turns two missing props into false, so aria-disabled gets a real value.
  const isInactive = Boolean(props.disabled || locked)
  // Has no effect on a locked card, which sets its own border class.
  const rim = selected ? 'border-action' : 'border-card-rim'
  return (
    <Pressable
      role={multiSelect ? 'checkbox' : 'radio'}
      aria-label={title}
      {...hintProps}
      aria-checked={selected}
      aria-disabled={isInactive}
      disabled={isInactive}
      testID={props.testID}
      onPressIn={() =>
        multiSelect && selected
          ? triggerOnboardingFeedback('tick_soft', `取消选择「${title}」`)
          : triggerOnboardingFeedback('tick', `点选「${title}」`)
      }
      onPress={props.onPress}
      className={locked ? 'border-transparent bg-fill' : cn('bg-canvas shadow-card', rim)}
      style={({ pressed }) => [
        setupStyles.optionCard,
        BOX,
        locked && setupStyles.optionLocked,
        pressed && pressLook,
      ]}
    >
      {hintText}
      {leading}
      <View style={setupStyles.optionText}>
        <View className="flex-row items-center gap-2">
          <SetupText weight="bold" numberOfLines={compact ? 2 : 1} className="shrink">
            {title}
          </SetupText>
          {badge && !locked ? <Badge label={badge} selected={selected} /> : null}
        </View>
        {detail ? (
          <SetupText role="caption" numberOfLines={1} className="text-ink-secondary">
            {detail}
          </SetupText>
        ) : null}
      </View>
      <TrailingMark {...props} />
    </Pressable>
  )
}

/**
 * Takes its colours from the selection, so that it goes with the rim of the card.
 */
function Badge({ label, selected }: { label: string; selected: boolean }) {
  return (
    <View className={cn('shrink-0 rounded-full px-2', selected ? 'bg-action' : 'bg-fill')}>
      <SetupText
        role="caption"
        weight="bold"
        className={selected ? 'text-action-foreground' : 'text-ink-secondary'}
      >
        {label}
      </SetupText>
    </View>
  )
}

/**
 * Tries the cases in order and the first that fits wins: lock with badge, then rightText, then the
 * radio or checkbox. A locked card without a badge falls through to the later cases.
 */
function TrailingMark({ locked, badge, rightText, multiSelect, selected }: SetupOptionCardProps) {
  if (locked && badge) {
    return (
      <View className="bg-rule" style={setupStyles.planBadge}>
        <BrandIcon name="status.lock" size={MARK_SIZE} className="text-ink-tertiary" />
        <SetupText role="caption" weight="bold" className="text-ink-tertiary">
          {badge}
        </SetupText>
      </View>
    )
  }
  // The text replaces the mark completely, so selection then shows only in the rim and the badge.
  if (rightText) {
    return (
      <SetupText role="caption" weight="bold" className="text-ink-secondary">
        {rightText}
      </SetupText>
    )
  }
  // The inner mark is drawn only when selected. The empty ring or box stays in place otherwise, so
  // the title keeps its width.
  const mark = multiSelect ? (
    <BrandIcon name="state.check" size={MARK_SIZE} className="text-action-foreground" />
  ) : (
    <View className="bg-canvas" style={setupStyles.radioDot} />
  )
  return (
    <View
      className={selected ? 'border-action bg-action' : 'border-rule bg-canvas'}
      style={multiSelect ? setupStyles.checkbox : setupStyles.radio}
    >
      {selected && mark}
    </View>
  )
}
