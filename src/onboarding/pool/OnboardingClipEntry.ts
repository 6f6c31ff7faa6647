export type VideoPoolTier = 'T1_intro' | 'T2_a1' | 'T3_a2' | 'T4_b1'

/** A phrase that a new learner sees and hears before the first lesson. */
export type OnboardingClipEntry = {
  id: string
  tier: VideoPoolTier
  /** Only a label: no server and no dictionary knows it. */
  identityId: string
  targetWord: string
  targetReading: string
  /** The width of the stroke under the word, in points. */
  wordBrushWidth: number
  sentenceBefore: string
  sentenceTarget: string
  sentenceAfter: string
  meaningEn: string
  meaningZh: string
  targetMeaningEn: string
  targetMeaningZh: string
  posEn: string
  posZh: string
  contextualNoteEn: string
  contextualNoteZh: string
  spans: readonly OnboardingSpan[]
  tokens: readonly OnboardingToken[]
  /** Takes A, B and C. A slot is empty when no screen plays it. */
  takes: readonly (OnboardingClipTake | undefined)[]
}

export type OnboardingSpan = { base: string; reading?: string; isTarget?: boolean }
export type OnboardingToken = {
  literal: string
  reading?: string
  pos?: string
  isTarget?: boolean
}

export type PackagedClip = { video: number; poster: number }
export type TakeStyle = { kind: 'anime' | 'live'; styleEn: string; styleZh: string }
export type TakeSlot = 0 | 1 | 2
export type OnboardingClipTake = { id: string; takeIndex: TakeSlot } & TakeStyle & PackagedClip
