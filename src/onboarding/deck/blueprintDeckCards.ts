/*
 * Builds the deck's cards from the clip pool of the learner's level. The level resolves to a tier,
 * the tier selects a pool, and every pool entry becomes one card in the same order, with its take
 * and its copy for the locale.
 */
import { pickCopy } from '@/onboarding/answers/copy'
import { resolveVideoPoolTier } from '@/onboarding/answers/magicAnswers'
import { ONBOARDING_POOL_BY_TIER } from '@/onboarding/pool/clipPools'
import type { OnboardingSpan } from '@/onboarding/pool/OnboardingClipEntry'
import { selectBlueprintTakeForCard } from '@/onboarding/pool/takes'

export type BlueprintDeckCard = {
  id: string
  capsuleTag: string
  word: string
  targetMeaning: string
  durationTag: string
  mastered: boolean
  spans: readonly (OnboardingSpan & { isFunctor?: boolean })[]
  translation: string
  posterImg: number
  videoSrc: number
}

/** Today's clips for a level. The first is the one that the try-out opened with. */
export function blueprintDeckCards(level: string, locale: string): BlueprintDeckCard[] {
  const pool = ONBOARDING_POOL_BY_TIER[resolveVideoPoolTier(level)]
  return pool.map((entry, index) => {
    const { poster, video } = selectBlueprintTakeForCard(entry, index)
    // Position alone decides this, so reordering the pool changes which card counts as learned. In
    // English, a pool of five runs from "Learned · 1 / 5" to "Up next · 5 / 5".
    const mastered = index === 0
    const status = mastered
      ? pickCopy(locale, 'Learned', '刚学会')
      : pickCopy(locale, 'Up next', '接下来')
    return {
      id: entry.id.toLowerCase(),
      capsuleTag: `${status} · ${index + 1} / ${pool.length}`,
      word: entry.targetWord,
      targetMeaning: pickCopy(locale, entry.targetMeaningEn, entry.targetMeaningZh),
      durationTag: '0:04',
      mastered,
      spans: entry.spans,
      translation: pickCopy(locale, entry.meaningEn, entry.meaningZh),
      posterImg: poster,
      videoSrc: video,
    }
  })
}
