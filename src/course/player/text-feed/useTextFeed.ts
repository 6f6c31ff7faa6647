import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { cachedWordDetailQuery } from '@/dictionary/detail/wordDetailQuery'
import { useTranslation } from '@/i18n/translator'
import { captureProduct } from '@/lib/reporting/productEvents'
import { useSpeechPlayer } from '@/media/speech/useSpeechPlayer'
import { textFeedCard, type TextFeedWord } from './textFeedCard'

export type TextFeedProps = {
  spaceId: string
  /** At least one. They stay the same while the feed is shown. */
  words: readonly TextFeedWord[]
  visible: boolean
  onExit(): void
  /** A card is on the screen. */
  onVisualReady(): void
}

/** The card that is due, and what the learner can do with it. */
export function useTextFeed({ spaceId, words, visible, onExit }: TextFeedProps) {
  useTranslation()
  const [position, setPosition] = useState(0)
  const word = words[position]!
  const { identityId, writtenForm } = word
  const lookup = useQuery({
    ...cachedWordDetailQuery(spaceId, { id: identityId, word: writtenForm }),
    enabled: visible,
  })
  const card = textFeedCard(word, lookup.data, { position, total: words.length, canSpeak: visible })

  const { play, stop } = useSpeechPlayer()
  useEffect(() => stop, [stop, position, visible])

  const [paintedPosition, setPaintedPosition] = useState<number>()
  const viewedPosition = useRef<number>(undefined)
  const countView = useEffectEvent(() => {
    if (viewedPosition.current !== position)
      captureProduct('text_card_viewed', { card_index: position + 1 })
    viewedPosition.current = position
  })
  useEffect(() => {
    if (visible && paintedPosition === position) countView()
  }, [visible, paintedPosition, position])

  /** What the page says of a card that it showed earlier comes too late. */
  function onRecord(record: Record<string, unknown>): void {
    const isCurrent = record.position === position
    if (record.type === 'painted' && isCurrent) setPaintedPosition(position)
    if (!visible) return
    if (record.type === 'exit') onExit()
    if (!isCurrent) return
    if (record.type === 'audio') play({ text: card.word, reading: card.reading, identityId })
    if (record.type !== 'next') return
    if (position + 1 < words.length) setPosition(position + 1)
    else onExit()
  }
  return { card, onRecord }
}
