import { useEffect, useMemo, useState } from 'react'
import type { StandardWordCard } from '@/feed/cards/StandardWordCard'
import type { WordCardSpeech } from '@/feed/cards/StandardWordCardPage'
import { prepareLazyPronunciations } from '@/media/speech/lazyPronunciations'
import { preloadSpeech } from '@/media/speech/speechSource'
import { useWordSpeech } from '@/media/speech/useWordSpeech'
import { useStableActions } from '@/ui/useStableActions'
import { pronunciationsOf, WORD_CARD_CONTEXT as context } from './wordCardOf'

type CardPlace = { identityId: string; active: boolean; preload: boolean }

const DOWNLOADED_AHEAD = 2

/** Speaks a card's word and its phrases, and has their recordings made before they are asked for. */
export function useWordCardSpeech(
  card: StandardWordCard,
  { identityId, active, preload }: CardPlace,
) {
  const [speechError, setSpeechError] = useState<string | null>(null)
  const { speakText, stop, speaking, loading } = useWordSpeech(setSpeechError)
  useEffect(() => (active ? stop : undefined), [active, stop])

  const requests = useMemo(() => pronunciationsOf(card, identityId), [card, identityId])
  useEffect(() => {
    if (!active && !preload) return
    let cancelled = false
    const warmUp = async () => {
      await prepareLazyPronunciations(requests).catch(() => {})
      for (const request of requests.slice(0, active ? DOWNLOADED_AHEAD : 0)) {
        if (!cancelled) await preloadSpeech(request).catch(() => {})
      }
    }
    void warmUp()
    return () => void (cancelled = true)
  }, [active, preload, requests])

  const isSounding = (id: string) => speaking === id || loading === id
  const actions = useStableActions({
    onSpeak() {
      const { word, reading, pitchAccent } = card
      if (isSounding(identityId)) stop()
      else speakText(word, identityId, { reading, pitchAccent, context })
    },
    onSpeakText(text: string, reading?: string) {
      if (isSounding(text)) stop()
      else speakText(text, text, { identityId: null, reading, context })
    },
  })
  const controls: WordCardSpeech = {
    ...actions,
    speaking: speaking === identityId,
    loadingSpeech: loading === identityId,
    speakingText: speaking,
    loadingSpeechText: loading,
    speechError,
  }
  return { controls, stop }
}
