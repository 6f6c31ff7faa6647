/*
 * Turns the clip pool for the learner's level into the texts and media of the trial. The first
 * pool entry gives the intro clip and the second the voices, both through `clipsOf`, which settles
 * the language once so that the pages need not choose between meanings.
 */
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { pickCopy } from '@/onboarding/answers/copy'
import { resolveVideoPoolTier } from '@/onboarding/answers/magicAnswers'
import type { MagicAnswers } from '@/onboarding/answers/magicAnswers'
import { buildSubtitleTranscript } from '@/onboarding/pool/buildSubtitleTranscript'
import { ONBOARDING_POOL_BY_TIER } from '@/onboarding/pool/clipPools'
import type {
  OnboardingClipEntry,
  OnboardingClipTake,
  PackagedClip,
} from '@/onboarding/pool/OnboardingClipEntry'
import { getLiveTrialFocusTakes, getLiveTrialIntroTake } from '@/onboarding/pool/takes'

export type LiveTrialClip = PackagedClip & {
  /** Also the id of its page. */
  id: string
  targetWord: string
  targetReading: string
  sourceLabel: string
  sceneTag: string
  posLabel?: string
  contextualMeaning: string
  contextualNote: string
  transcript: ClipTranscript
}

/** A word to scroll away from, and a second one in several voices. */
export type LiveTrialBundle = { introClip: LiveTrialClip; focusTakes: readonly LiveTrialClip[] }

/**
 * Makes new clip objects on each call, while the pages compare clips by identity. Keep one bundle
 * for as long as its clips are in use.
 */
export function buildTierLiveTrialBundle(
  { level }: Pick<MagicAnswers, 'level'>,
  locale: string,
): LiveTrialBundle {
  const pool = ONBOARDING_POOL_BY_TIER[resolveVideoPoolTier(level)]
  // The pool must have at least two entries, in this order.
  const [intro, focus] = [pool[0]!, pool[1]!]
  return {
    introClip: clipsOf(intro, [getLiveTrialIntroTake(intro)], locale)[0]!,
    focusTakes: clipsOf(focus, getLiveTrialFocusTakes(focus), locale),
  }
}

function clipsOf(
  entry: OnboardingClipEntry,
  takes: readonly OnboardingClipTake[],
  locale: string,
): LiveTrialClip[] {
  // Any locale but 'zh' gets the English transcript. It is built once per entry and shared by its
  // takes. The voice number follows the order of the takes: index 1 reads "Voice 2/3".
  const transcript = buildSubtitleTranscript(entry, locale === 'zh' ? 'zh' : 'en')
  return takes.map(({ id, poster, video, styleEn, styleZh }, index) => ({
    id,
    poster,
    video,
    targetWord: entry.targetWord,
    targetReading: entry.targetReading,
    sourceLabel: pickCopy(locale, styleEn, styleZh),
    sceneTag: pickCopy(locale, `Voice ${index + 1}/3`, `原声 ${index + 1}/3`),
    posLabel: pickCopy(locale, entry.posEn, entry.posZh),
    contextualMeaning: pickCopy(locale, entry.targetMeaningEn, entry.targetMeaningZh),
    contextualNote: pickCopy(locale, entry.contextualNoteEn, entry.contextualNoteZh),
    transcript,
  }))
}
