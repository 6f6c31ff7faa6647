/*
 * Builds the three takes of a pool entry from packaged clips and fixed captions, then picks them
 * back out for callers. makeTakes leaves undefined in a slot whose clip or style is missing. The
 * pickers all go through takeAt, which throws on such a gap, so a caller gets a real take or an
 * error.
 */
import type {
  OnboardingClipEntry,
  OnboardingClipTake,
  PackagedClip,
  TakeSlot,
  TakeStyle,
} from './OnboardingClipEntry'

export const TAKE_LETTERS = ['A', 'B', 'C'] as const

const SLOTS = [0, 1, 2] as const
/**
 * Cards 1 and 3 share slot 2, the live take. A card number not listed here falls back to slot 0.
 */
const SLOT_OF_CARD: Readonly<Record<number, TakeSlot>> = { 1: 2, 2: 1, 3: 2 }

type Caption = [english: string, chinese: string]

const styles = (...captions: [Caption, Caption, Caption]): TakeStyle[] =>
  captions.map(([styleEn, styleZh], slot) => ({
    kind: slot === 2 ? 'live' : 'anime',
    styleEn,
    styleZh,
  }))

/** One set for each position in a pool. */
export const ONBOARDING_TAKE_STYLES: readonly (readonly TakeStyle[])[] = [
  styles(['Morning light', '清晨日常'], ['Evening glow', '黄昏时分'], ['After dark', '夜色物语']),
  styles(['Cherry season', '樱花时节'], ['Autumn stroll', '秋日漫步'], ['Winter day', '冬日暖心']),
  styles(['At home', '居家日常'], ['Around town', '街角故事'], ['Way to work', '通勤路上']),
  styles(['School days', '校园时光'], ['Rainy day', '雨天小景'], ['Café talk', '咖啡馆闲谈']),
  styles(['By the sea', '海边假日'], ['Mountain air', '山间远足'], ['Festival night', '祭典之夜']),
]

/** `position` counts from 0. */
export function makeTakes(
  entryId: string,
  position: number,
  media: readonly (PackagedClip | undefined)[],
): OnboardingClipEntry['takes'] {
  return SLOTS.map((takeIndex) => {
    // A position past the last style set finds no style, so all its takes are undefined even when
    // the clips exist.
    const [clip, style] = [media[takeIndex], ONBOARDING_TAKE_STYLES[position]?.[takeIndex]]
    const id = `${entryId}_${TAKE_LETTERS[takeIndex]}`
    // The clip is spread last, so its value wins for any field it shares with the others. Entry
    // "x" at position 0 gets "x_C" in slot 2: live, "After dark".
    return clip && style && { id, takeIndex, ...style, ...clip }
  })
}

export function takeAt({ id, takes }: OnboardingClipEntry, slot: TakeSlot): OnboardingClipTake {
  const take = takes[slot]
  if (!take) throw new Error(`Missing onboarding clip take ${id}[${slot}]`)
  return take
}

export const getLiveTrialIntroTake = (entry: OnboardingClipEntry) => takeAt(entry, 0)

/**
 * The order is deliberate data: the live take sits between the two anime ones.
 */
export const getLiveTrialFocusTakes = (entry: OnboardingClipEntry) =>
  ([0, 2, 1] as const).map((slot) => takeAt(entry, slot))

export const selectBlueprintTakeForCard = (entry: OnboardingClipEntry, cardIndex: number) =>
  takeAt(entry, SLOT_OF_CARD[cardIndex] ?? 0)
