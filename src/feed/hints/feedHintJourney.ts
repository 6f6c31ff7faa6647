import { useSyncExternalStore } from 'react'
import { errorText } from '@/lib/errors/errorText'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { debugFail } from '@/lib/telemetry/debugLog'

export type FeedHint = 'vertical-swipe' | 'horizontal-swipe' | 'subtitle-tap' | 'ai-explain'
export type LearnedHints = Readonly<Record<FeedHint, boolean>>

/** A flag that couldn't be read yet counts as learned. */
export type FeedHintJourney = { loaded: boolean; learned: LearnedHints }

export type HintConditions = {
  hasSiblings: boolean
  hasTranscript: boolean
  hasVisibleSubtitles: boolean
}

const learnedFlag = (name: string) =>
  deviceSetting(
    { key: `journey.${name}-learned`, defaultValue: false, decode: decodeFlag },
    `pelto:${name}-hint-learned`,
  )

const SETTINGS = {
  'vertical-swipe': learnedFlag('swipe'),
  'horizontal-swipe': learnedFlag('horizontal-swipe'),
  'subtitle-tap': learnedFlag('subtitle-tap'),
  'ai-explain': learnedFlag('ai-explain'),
} satisfies Record<FeedHint, unknown>

/** Which gestures the learner knows, on this device. */
export const useFeedHintJourney = (): FeedHintJourney => useSyncExternalStore(subscribe, getJourney)

/** Never fails: a hint that couldn't be retired only comes once more. */
export async function markFeedHintLearned(hint: FeedHint): Promise<void> {
  const setting = SETTINGS[hint]
  const { data, error } = setting.snapshot()
  if (data?.value && !error) return
  try {
    await setting.set(true).commit()
  } catch (failure) {
    debugFail('state', 'feed hint journey save failed', { hint, reason: errorText(failure) })
  }
}

/** Nothing comes before the swipe up. After it, a hint may overtake one that doesn't apply. */
export function nextPendingFeedHint(learned: LearnedHints, step: HintConditions): FeedHint | null {
  if (!learned['vertical-swipe']) return 'vertical-swipe'
  if (!learned['horizontal-swipe'] && step.hasSiblings) return 'horizontal-swipe'
  if (!step.hasTranscript) return null
  if (!learned['subtitle-tap'] && step.hasVisibleSubtitles) return 'subtitle-tap'
  return learned['ai-explain'] ? null : 'ai-explain'
}

function subscribe(listener: () => void): () => void {
  const stops = Object.values(SETTINGS).map((setting) => setting.subscribe(listener))
  return () => stops.forEach((stop) => stop())
}

let last: { text: string; journey: FeedHintJourney } | undefined

/** Every page of a feed follows it, so it stays the same object until it really changes. */
function getJourney(): FeedHintJourney {
  const isLearned = (hint: FeedHint) => SETTINGS[hint].snapshot().data?.value ?? true
  const journey = {
    loaded: Object.values(SETTINGS).every((setting) => setting.snapshot().data !== null),
    learned: {
      'vertical-swipe': isLearned('vertical-swipe'),
      'horizontal-swipe': isLearned('horizontal-swipe'),
      'subtitle-tap': isLearned('subtitle-tap'),
      'ai-explain': isLearned('ai-explain'),
    },
  }
  const text = JSON.stringify(journey)
  if (last?.text !== text) last = { text, journey }
  return last.journey
}

function decodeFlag(value: unknown): boolean {
  if (typeof value === 'boolean') return value
  if (value === 0 || value === 1) return value === 1
  throw new Error('Invalid feed journey hint state.')
}
