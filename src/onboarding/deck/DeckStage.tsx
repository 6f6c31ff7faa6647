/*
 * Draws the deck's cards on top of each other and turns finger movement into calls on the
 * `PlanDeck`. The deck owns the poses and the stacking order: gestures go in through `grab`,
 * `drag` and `release`, and each `PosedCard` reads its place back from the deck. React state only
 * decides which card is on top and whether it is live.
 */
import { useMemo, useSyncExternalStore } from 'react'
import type { ReactNode } from 'react'
import { Animated, View } from 'react-native'
import type { ViewProps } from 'react-native'
import { useMeasuredSize } from '@/onboarding/shared/useMeasuredSize'
import { usePan } from '@/onboarding/shared/usePan'
import type { Pan } from '@/onboarding/shared/usePan'
import type { BlueprintDeckCard } from './blueprintDeckCards'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from './blueprintLayout'
import { FeedAbstractDeckCardSurface } from './FeedAbstractDeckCardSurface'
import type { PlanDeck } from './PlanDeck'

type DeckStageProps = {
  deck: PlanDeck
  cards: readonly BlueprintDeckCard[]
  topIndex: number
  /** The top card takes touches and plays its clip. */
  isLive: boolean
  locale: string
}

const { cardWidth, cardHeight, deckStageHeight } = LAYOUT
/**
 * Half the card's height, the zero point for where a finger takes hold.
 */
const MIDDLE = cardHeight / 2
const CLAIM = { atStart: true, after: 4 }
const ROOM = {
  assumed: { width: cardWidth, height: deckStageHeight },
  tooSmall: { width: 0, height: 0 },
}

/** All cards on one spot, each moved by its pose. On a low screen the whole deck is drawn smaller. */
export function DeckStage({ deck, cards, topIndex, isLive, locale }: DeckStageProps) {
  const { size, onLayout } = useMeasuredSize(ROOM)
  // Shrinks but never enlarges: at half the stage height the scale is 0.5, and with more room than
  // needed it stays 1.
  const scale = Math.min(1, size.height / deckStageHeight)
  // Screen distances become deck distances, so the card keeps up with the finger. At a scale of
  // 0.5 a move of 40 is passed on as 80 and drawn as 40 again. Speeds are divided alike and
  // multiplied by 1000 as well.
  const onDeck = ({ dx, dy, vx, vy, durationMs }: Pan) => ({
    dx: dx / scale,
    dy: dy / scale,
    vx: (vx * 1000) / scale,
    vy: (vy * 1000) / scale,
    durationMs,
  })
  const panHandlers = usePan(CLAIM, {
    // Maps the touch to -1 at the card's top edge, 0 in the middle and 1 at the bottom. A missing
    // position counts as the middle.
    onGrant: (y = MIDDLE) => deck.grab((y - MIDDLE) / MIDDLE),
    onMove: (pan) => deck.drag(onDeck(pan)),
    onRelease: (pan) => deck.release(onDeck(pan)),
    // A gesture that is cut short has no final movement to report, but the deck must still be told
    // to let go.
    onTerminate: () => deck.release(),
  })
  return (
    <View
      className="z-10 min-h-0 shrink items-center justify-center web:touch-none web:select-none"
      style={{ height: deckStageHeight }}
      onLayout={onLayout}
    >
      <View
        testID="blueprint-card-deck-stage"
        style={{ width: cardWidth, height: cardHeight, transform: [{ scale }] }}
      >
        {cards.map((card, index) => {
          // Just one card can match, so the others are hidden from screen readers and get no
          // handlers.
          const isTop = index === topIndex
          return (
            <PosedCard
              key={card.id}
              deck={deck}
              index={index}
              aria-hidden={!isTop}
              touches={isTop && isLive ? panHandlers : undefined}
            >
              <FeedAbstractDeckCardSurface
                card={card}
                isTop={isTop}
                liveVideoAllowed={isLive}
                locale={locale}
              />
            </PosedCard>
          )
        })}
      </View>
    </View>
  )
}

type PosedCardProps = {
  deck: PlanDeck
  index: number
  'aria-hidden': boolean
  /**
   * Left out for a card that must not react; its pointer events are then switched off entirely.
   */
  touches?: ViewProps
  children: ReactNode
}

function PosedCard({ deck, index, touches, ...view }: PosedCardProps) {
  // Subscribes to this card's own entry in the order, so a reshuffle that leaves its place
  // unchanged causes no render here.
  const zIndex = useSyncExternalStore(deck.order.subscribe, () => deck.order.getSnapshot()[index])
  // Relies on the deck holding a pose for every card index.
  const pose = deck.poses[index]!
  // The style holds animated values, which move the card without a render, so it is rebuilt only
  // for another pose.
  const placed = useMemo(() => {
    const { x, y, rotZ, scale, opacity } = pose
    // The interpolation extends past its range, which makes it a plain conversion from number to
    // degrees: 12 gives 12deg and -8 gives -8deg.
    const rotate = rotZ.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '1deg'] })
    return { opacity, transform: [{ translateX: x }, { translateY: y }, { rotate }, { scale }] }
  }, [pose])
  return (
    <Animated.View
      {...view}
      {...touches}
      style={[placed, { zIndex, position: 'absolute', pointerEvents: touches ? 'auto' : 'none' }]}
    />
  )
}
