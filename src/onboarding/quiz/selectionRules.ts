import type { MagicAnswers, PainId } from '@/onboarding/answers/magicAnswers'
import type { LevelOption } from '@/onboarding/answers/options'

// Level and pains both say how the try-out plays its clips. The last press wins.

export const levelPatch = (option: LevelOption): Partial<MagicAnswers> => ({
  level: option.id,
  audioSequence: option.recommendedAudio,
  subtitleMode: option.defaultSubtitleMode,
})

const REMEDIES: Record<PainId, Partial<MagicAnswers>> = {
  subtitles: { subtitleMode: 'target' },
  speed: { audioSequence: 'contrast' },
  structure: { audioSequence: 'word_first' },
  habit: {},
}

/** Adds the pain, or removes it unless it is the only one. */
export function painPatch(pains: readonly PainId[], pressed: PainId): Partial<MagicAnswers> {
  const others = pains.filter((pain) => pain !== pressed)
  const removes = others.length > 0 && others.length < pains.length
  return { pains: removes ? others : [...others, pressed], lastPain: pressed, ...REMEDIES[pressed] }
}
