import { memo } from 'react'
import { Pressable, View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { OnboardingFoxPeekHead, OnboardingFoxPeekPaws } from '@/onboarding/fox/OnboardingFoxPeek'
import { useStableActions } from '@/ui/useStableActions'
import { EditorialInkRibbon } from './inkMarks'
import { LaunchDeckCard } from './LaunchDeckCard'
import type { LaunchDeckCardProps } from './LaunchDeckCard'
import { deckLift, launchDeckSlots } from './launchDeckSlots'
import type { LaunchDeckSlot } from './launchDeckSlots'
import type { LaunchGeometry } from './launchGeometry'
import type { Direction, LaunchPosition } from './launchPosition'
import { useDeckDrag } from './useDeckDrag'
import { useDeckTransition } from './useDeckTransition'

export type LaunchDeckProps = LaunchPosition & {
  locale: string
  muted?: boolean
  replayNonce?: number
  /** Moves to the next voice or the previous one. */
  onSlideHorizontal: (dir: Direction) => void
  /** Moves to the next word or the previous one. */
  onScrollVertical: (dir: Direction) => void
  onSetScene: (voice: number) => void
  onToggleMuted: () => void
  /** A card is being dragged, or no longer. */
  onHold?: (held: boolean) => void
}

/** Free space above the cards. */
const HEADROOM = 4

// The deck is drawn on every frame of a move; these only change their place in it.
const Head = memo(OnboardingFoxPeekHead)
const Paws = memo(OnboardingFoxPeekPaws)
const Ribbon = memo(EditorialInkRibbon)

/** The stack of cards, with the fox looking over it. Its owner says which card is in front. */
export function LaunchDeck({ geometry, ...props }: LaunchDeckProps & { geometry: LaunchGeometry }) {
  const { locale, muted = true, replayNonce = 0, onSlideHorizontal, onScrollVertical } = props
  const { transition, carry } = useDeckTransition(props)
  const { drag, panHandlers, wasJustDragged } = useDeckDrag(geometry, {
    onHold: (held) => props.onHold?.(held),
    onSwipe({ axis, dir, carried }) {
      carry(carried)
      if (axis === 'horizontal') onSlideHorizontal(dir)
      else onScrollVertical(dir)
    },
  })
  const actions = useStableActions({
    onPressCard: () => void (wasJustDragged() || onSlideHorizontal(1)),
    onSetScene: props.onSetScene,
    onToggleMuted: props.onToggleMuted,
  })
  const slots = launchDeckSlots(props, { drag, transition }, geometry)
  const lift = deckLift({ drag, transition }, geometry)
  const { theatre, deckTop, foxRight: right, headWidth } = geometry

  return (
    <View style={{ width: theatre.width, height: deckTop + theatre.height }}>
      <View
        className="pointer-events-none absolute top-0.5"
        style={{ right, transform: [{ translateY: -Math.round(6 * lift) }] }}
      >
        <Head width={headWidth} reactKey={props.wordIndex * 10 + props.sceneIndex} />
      </View>
      <View
        testID="launch-mini-theater"
        className="absolute items-center overflow-hidden web:touch-none web:select-none"
        style={[theatre, { top: deckTop - HEADROOM }]}
        {...panHandlers}
      >
        {withIdentities(slots).map(({ identity, slot }) => (
          <PlacedCard
            key={identity}
            {...{ slot, geometry, locale, muted, replayNonce }}
            {...actions}
          />
        ))}
        <Pressable
          role="button"
          aria-label={pickCopy(locale, 'Scroll vertically to next word', '上下刷切下一个词')}
          testID="launch-scroll-word"
          onPress={() => onScrollVertical(1)}
          className="absolute bottom-0 z-40 h-7 rounded-full web:-outline-offset-2"
          style={{ width: geometry.stripWidth }}
        />
      </View>
      <View
        className="pointer-events-none absolute inset-0"
        style={{ opacity: Math.max(0, 1 - 3.8 * lift) }}
      >
        <View className="absolute" style={{ top: geometry.ribbonTop, left: geometry.ribbonLeft }}>
          <Ribbon width={geometry.ribbonWidth} />
        </View>
        <View className="absolute" style={{ top: geometry.pawsTop, right }}>
          <Paws width={headWidth} />
        </View>
      </View>
    </View>
  )
}

type PlacedCardProps = Omit<LaunchDeckCardProps, keyof LaunchDeckSlot | 'slotKey'> & {
  slot: LaunchDeckSlot
}

function PlacedCard({ slot, ...shared }: PlacedCardProps) {
  const { key, ty, rotDeg, cardScale, cardOpacity, zIndex, ...card } = slot
  return (
    <View
      aria-hidden={!card.isFront}
      style={{
        position: 'absolute',
        top: HEADROOM,
        zIndex,
        opacity: cardOpacity,
        pointerEvents: card.isFront ? 'auto' : 'none',
        transform: [
          { translateY: ty },
          { rotate: `${rotDeg.toFixed(2)}deg` },
          { scale: cardScale },
        ],
      }}
    >
      <LaunchDeckCard {...shared} {...card} slotKey={key} />
    </View>
  )
}

/**
 * A word keeps its view through all slots: a browser loses a touch whose element is taken away.
 * While a card flies out, its word already comes in at the back, in a second view.
 */
function withIdentities(slots: readonly LaunchDeckSlot[]) {
  return slots
    .map((slot, index) => {
      const isSecond = slots.findLastIndex(({ entry }) => entry === slot.entry) !== index
      return { identity: isSecond ? 'second' : slot.entry.word, slot }
    })
    .sort((one, other) => (one.identity < other.identity ? -1 : 1))
}
