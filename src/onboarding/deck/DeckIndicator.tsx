/*
 * Provides the two things that can stand below the deck: a row of dots for choosing a card, and a
 * one-line receipt once the plan is taken. Neither holds state; the caller decides which is shown,
 * which card is on top and what a choice does.
 */
import { Pressable, View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { cn } from '@/ui/classNames'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import type { BlueprintDeckCard } from './blueprintDeckCards'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from './blueprintLayout'
import { StatusDot } from './StatusDot'

type DeckDotsProps = {
  cards: readonly BlueprintDeckCard[]
  topIndex: number
  /**
   * Receives a position in `cards`, the same numbering as `topIndex`.
   */
  onChoose: (index: number) => void
}

/**
 * Active and idle dots differ in width and opacity, while the height is shared, so the row keeps
 * its height as the choice moves.
 */
const ACTIVE = { width: LAYOUT.dotActiveWidth, opacity: LAYOUT.dotActiveOpacity }
const IDLE = { width: LAYOUT.dotIdleWidth, opacity: LAYOUT.dotIdleOpacity }

export function DeckDots({ cards, topIndex, onChoose }: DeckDotsProps) {
  // The padding belongs to the pressable and not to the dot, which makes the touch area larger
  // than what is drawn.
  return (
    <View className="flex-row">
      {cards.map(({ id, word }, index) => (
        <Pressable
          key={id}
          role="button"
          aria-label={word}
          {...toggledState(index === topIndex)}
          testID={`blueprint-deck-dot-${index}`}
          onPress={() => onChoose(index)}
          className="rounded-full"
          style={{ paddingVertical: LAYOUT.dotTouchPadV, paddingHorizontal: LAYOUT.dotTouchPadH }}
        >
          <View
            className={cn('rounded-full', index === topIndex ? 'bg-action' : 'bg-ink')}
            style={[{ height: LAYOUT.dotHeight }, index === topIndex ? ACTIVE : IDLE]}
          />
        </Pressable>
      ))}
    </View>
  )
}

/**
 * The course name stands between two pieces of copy because the languages wrap it differently:
 * “Starts from X · …” against “从X起步 · …”.
 */
export function ClaimReceipt({ course, locale }: { course: string; locale: string }) {
  return (
    <View
      testID="blueprint-claimed-inline-receipt"
      role="status"
      className="flex-row items-center gap-1.5"
    >
      <StatusDot className="bg-known" />
      <Text typography="caption" numberOfLines={1} className="text-ink-secondary">
        {pickCopy(locale, 'Starts from ', '从')}
        {course}
        {pickCopy(locale, ' · 5 clips queued for today', '起步 · 5 句已排入今日词池')}
      </Text>
    </View>
  )
}
