/*
 * Wraps the speech player for one card: `play` answers a press, and an effect calls it once the
 * page is laid out. Two refs hold serialized content, one for what may sound now and one for what
 * has already been played.
 */
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { courseSpeechSource } from '@/course/content/courseSpeech'
import { cardAutoplayAudioId } from '@/course/model/cardAutoplayAudioId'
import type { CourseCard } from '@/course/model/CourseCard'
import { useSpeechPlayer } from '@/media/speech/useSpeechPlayer'

/** Plays a card's audio at a press, and its one sound by itself each time that its page is reached. */
export function useCourseAudio(
  card: CourseCard,
  { active, selected = true }: { active: boolean; selected?: boolean },
) {
  const player = useSpeechPlayer()
  const { play: speak, stop } = player
  // Compared by value, so a new card object with the same data neither stops the sound nor replays
  // it.
  const content = JSON.stringify([card.id, card.revision, card.materials, card.activity])
  const enabled = active && selected
  const [laidOut, setLaidOut] = useState(false)
  /** The content that may be heard now. */
  const audible = useRef<string>(undefined)
  const played = useRef<string>(undefined)

  // Has to be a layout effect: it sets `audible` before the autoplay effect below calls `play`.
  // Only losing `selected` clears `played`, so a mere pause in `active` brings no replay.
  useLayoutEffect(() => {
    if (!selected) played.current = undefined
    if (!enabled) return
    audible.current = content
    return () => {
      audible.current = undefined
      stop()
    }
  }, [content, enabled, selected, stop])

  const play = useCallback(
    (materialId: string | undefined) => {
      const source = enabled && audible.current === content && courseSpeechSource(card, materialId)
      if (!source) return
      played.current = content
      speak(source)
    },
    [card, content, enabled, speak],
  )
  useEffect(() => {
    if (laidOut && played.current !== content) play(cardAutoplayAudioId(card))
  }, [laidOut, card, content, play])

  return { ...player, play, onReady: () => setLaidOut(true) }
}
