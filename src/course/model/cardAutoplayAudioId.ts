/*
 * Picks the audio that a card may start unasked. Teaching of a rule or usage, flashcards, writing
 * and cards with a video have none. For the rest, the audio IDs in the card's blocks are gathered.
 */
import { cardBlocks, cardVideo } from './cardContent'
import type { CourseCard } from './CourseCard'

/** The one sound that a card plays by itself. With several, the learner chooses. */
export function cardAutoplayAudioId(card: CourseCard): string | undefined {
  const { activity, materials = [] } = card
  const explains = activity?.kind === 'teaching' && ['rule', 'usage'].includes(activity.purpose)
  if (explains || activity?.kind === 'flashcard' || activity?.kind === 'write' || cardVideo(card)) {
    return undefined
  }
  // The set counts a repeated ID once, so an utterance and an audio block that both name `s` are
  // still one sound.
  const [id, another] = new Set(
    cardBlocks(card).flatMap((block) => {
      if (block.kind === 'audio') return block.materialId
      return (block.kind === 'utterance' && block.audioMaterialId) || []
    }),
  )
  const exists = materials.some((material) => material.id === id && material.kind === 'audio')
  return exists && another === undefined ? id : undefined
}
