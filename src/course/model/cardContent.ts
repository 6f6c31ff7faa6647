/*
 * Reads from a card what can be shown before an answer: blocks, videos, the question and plain
 * text. `cardBlocks` is the base for the videos and the goal, and it gives an empty list for a
 * card without activity, so those come out empty instead of failing.
 */
import type {
  CourseActivity,
  CourseBlock,
  CourseCard,
  CourseMaterial,
  ExerciseActivity,
  VideoMaterial,
} from './CourseCard'

/** What the card is about, before any answer. */
export function cardBlocks({ activity }: CourseCard): readonly CourseBlock[] {
  return (activity?.kind === 'teaching' ? activity.content : activity?.prompt) ?? []
}

/** The videos that may show what the card is about. */
export function cardVideos(card: CourseCard): VideoMaterial[] {
  // Only the first video block is looked at.
  const block = cardBlocks(card).find((each) => each.kind === 'video')
  const videos = (card.materials ?? []).filter(isVideo)
  // The order is that of the block's IDs, not of the materials, and it decides which video
  // `cardVideo` returns. IDs `v`, `w` with only `w` present give just `w`.
  return (block?.materialIds ?? []).flatMap((id) => videos.find((video) => video.id === id) ?? [])
}

export function cardVideo(card: CourseCard): VideoMaterial | undefined {
  return cardVideos(card)[0]
}

export function cardQuestion({ activity }: CourseCard): ExerciseActivity | undefined {
  return activity && isExercise(activity) ? activity : undefined
}

/** What the lesson teaches first. */
export function cardGoal(cards: readonly CourseCard[]): string {
  const card = cards.find(({ activity }) => activity?.kind === 'teaching')
  return card ? blockText(cardBlocks(card)) : ''
}

/**
 * Blocks without text add nothing, not even an empty line.
 */
export function blockText(blocks: readonly CourseBlock[]): string {
  return blocks
    .flatMap((block) => (block.kind === 'text' || block.kind === 'utterance' ? block.text : []))
    .join('\n')
}

/**
 * This works by exclusion: a new kind counts as an exercise unless it is named here.
 */
export function isExercise(activity: CourseActivity): activity is ExerciseActivity {
  return activity.kind !== 'teaching' && activity.kind !== 'flashcard'
}

export function isVideo(material: CourseMaterial): material is VideoMaterial {
  return material.kind === 'video'
}
