import { memo, useState } from 'react'
import type { ComponentProps, ReactNode } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { useTranslation } from '@/i18n/translator'
import { boxShadow } from '@/ui/boxShadow'
import { useHapticScope } from '@/ui/haptics'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { StandardWordCard } from '../StandardWordCard'
import type { WordCardSpeech } from '../StandardWordCardPage'
import { useFlip } from './useFlip'
import { WordCardBack } from './WordCardBack'
import { wordCardContent, type WordCardContent } from './wordCardContent'
import { WordCardFront } from './WordCardFront'

export type WordCardPartProps = { content: WordCardContent; speech: WordCardSpeech }
export type WordCardFaceProps = WordCardPartProps & { onFlip: () => void }
type FlipCardProps = WordCardSpeech & { card: StandardWordCard }

const CARD = nativeVisualTokens.wordFlashcard

/** Another word is another card: it starts on its front, at rest, with its senses folded. */
export const FlipCard = memo(function FlipCard({ card, ...speech }: FlipCardProps) {
  useTranslation()
  const content = wordCardContent(card)
  return <CardOfOneWord key={content.word} content={content} speech={speech} />
})

function CardOfOneWord(props: WordCardPartProps) {
  const { hasBackDetails } = props.content
  const [flipped, setFlipped] = useState(false)
  // Details that go away must not leave the learner on a back that can't be turned over.
  const showsBack = flipped && hasBackDetails
  const { peek, front, back } = useFlip({ showsBack })
  const haptics = useHapticScope()
  const onFlip = () => {
    haptics.capture().emit('selection')
    setFlipped(!showsBack)
  }
  return (
    <>
      <Animated.View aria-hidden style={[styles.peek, peek]}>
        <View
          className="flex-1 border border-card-rim bg-canvas/70"
          style={{ borderRadius: CARD.deckPeekRadius }}
        />
      </Animated.View>
      <Face testID="word-card-front" shown={!showsBack} look={front}>
        <WordCardFront {...props} onFlip={onFlip} />
      </Face>
      <Face testID="word-card-back" shown={showsBack} look={back}>
        {hasBackDetails && <WordCardBack {...props} shown={showsBack} onFlip={onFlip} />}
      </Face>
    </>
  )
}

type FaceProps = {
  testID: string
  /** Touches follow this at once, not the turn. */
  shown: boolean
  look: ComponentProps<typeof Animated.View>['style']
  children: ReactNode
}

function Face({ testID, shown, look, children }: FaceProps) {
  const shadowColor = useThemeColor('shadow-ink')
  return (
    <Animated.View
      testID={testID}
      aria-hidden={!shown}
      // Keeps a browser's keyboard off the side that is turned away.
      {...{ inert: !shown }}
      style={[
        styles.face,
        {
          zIndex: shown ? CARD.flipFaceZIndex : 1,
          pointerEvents: shown ? 'auto' : 'none',
          boxShadow: boxShadow(shadowColor, CARD),
        },
        look,
      ]}
    >
      <View
        className="flex-1 overflow-hidden border border-card-rim bg-canvas"
        style={{ borderRadius: CARD.cardRadius }}
      >
        {children}
      </View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  peek: {
    position: 'absolute',
    top: CARD.deckPeekTop,
    bottom: 0,
    left: CARD.deckPeekInsetX,
    right: CARD.deckPeekInsetX,
    pointerEvents: 'none',
  },
  face: {
    position: 'absolute',
    top: 0,
    bottom: CARD.deckPeekHeight,
    left: 0,
    right: 0,
    borderRadius: CARD.cardRadius,
  },
})
