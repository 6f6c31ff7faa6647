import type { VideoPoolTier } from '../../src/onboarding/pool/OnboardingClipEntry.ts'
import { PHRASES } from '../../src/onboarding/pool/phrases.ts'
import { lazy } from '../lazy.ts'
import { getClip, getWord } from './contentById.ts'
import { contentId } from './contentId.ts'

/** A word, and the clip in which it is met first. */
export type FirstClip = { wordId: string; clipId: string }

/** The clips that onboarding promises to a learner, by the pool that it took them from. */
export const firstDays = lazy(
  () =>
    Object.fromEntries(
      Object.entries(PHRASES).map(([tier, phrases]) => [
        tier,
        phrases.map(({ words }) => firstClip(words)),
      ]),
    ) as Record<VideoPoolTier, FirstClip[]>,
)

/** By the level at which lessons start. A learner who starts lower sees the easiest clips. */
const TIERS = new Map<unknown, VideoPoolTier>([
  ['mivelo-basic:basic', 'T2_a1'],
  ['mivelo-basic:intermediate-1', 'T3_a2'],
  ['mivelo-basic:intermediate-2', 'T4_b1'],
  ['mivelo-basic:advanced', 'T4_b1'],
])

export const firstDayOf = (level: unknown): readonly FirstClip[] =>
  firstDays()[TIERS.get(level) ?? 'T1_intro']

/** The word's clips, the promised one first. */
export function withFirstClip(
  clipIds: readonly string[],
  promised: readonly FirstClip[],
  wordId: string,
): readonly string[] {
  const first = promised.find((each) => each.wordId === wordId)?.clipId
  if (!first || !clipIds.includes(first)) return clipIds
  return [first, ...clipIds.filter((id) => id !== first)]
}

/** Finds what a phrase of the onboarding says. Its target has a star. */
function firstClip(marked: string): FirstClip {
  const words = marked.split(' ').map((word) => word.replace(/\[.*?\]|\/.*/g, ''))
  const target = words.find((word) => word.startsWith('*'))!.slice(1)
  const clipId = contentId('clip', words.join('').replace('*', ''))
  const wordId = getClip(clipId)?.wordIds.find((id) => {
    const { word, spellings } = getWord(id)!
    return word === target || spellings.includes(target)
  })
  if (!wordId) throw new Error(`No clip of the feed says ${words.join('')}`)
  return { wordId, clipId }
}
