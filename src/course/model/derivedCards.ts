import { cardBlocks, cardVideo, cardVideos, isVideo } from './cardContent'
import type { CourseCard } from './CourseCard'

/** What the card says when its video can't be shown. */
export function cardFallbackText(card: CourseCard, text?: string): string {
  const utterance = cardBlocks(card).find(({ kind }) => kind === 'utterance')
  const speech = card.materials?.find((each) => each.kind === 'audio' && each.text)
  return (
    cardVideo(card)?.fallbackText ||
    (text?.trim() && text) ||
    (utterance?.kind === 'utterance' && utterance.text) ||
    (speech?.kind === 'audio' && speech.text) ||
    ''
  )
}

/** The card as a text to be read, in place of its video. */
export function cardWithTextFallback(card: CourseCard, text?: string): CourseCard {
  const fallback = cardFallbackText(card, text)
  return {
    ...card,
    title: fallback || card.title,
    category: 'presentation',
    materials: [],
    activity: {
      kind: 'teaching',
      purpose: 'usage',
      completion: 'acknowledged',
      content: fallback ? [{ kind: 'utterance', text: fallback }] : [],
    },
  }
}

/** A taught card with one of its videos instead of all. */
export function cardWithVideo(card: CourseCard, materialId: string): CourseCard {
  const { activity, materials = [] } = card
  const isOffered = cardVideos(card).some(({ id }) => id === materialId)
  if (activity?.kind !== 'teaching' || !isOffered) return card
  return {
    ...card,
    materials: materials.filter((each) => !isVideo(each) || each.id === materialId),
    activity: {
      ...activity,
      content: activity.content.map((block) =>
        block.kind === 'video' ? { ...block, materialIds: [materialId] } : block,
      ),
    },
  }
}
