/*
 * Reshapes the showcase phrases, once at load, into the words and voices that the launch deck
 * shows, and keeps stepped indexes inside them. Meaning and sentence are copied to each voice of a
 * word, so one clip is enough to draw a card.
 */
import { LAUNCH_SHOWCASE_PHRASES } from '@/onboarding/pool/clipPools'

/** One voice of a word. */
export type LaunchShowcaseClip = {
  poster: number
  video: number
  glossEn: string
  glossZh: string
  meaningEn: string
  meaningZh: string
  sentenceBefore: string
  sentenceTarget: string
  sentenceAfter: string
}

export type LaunchShowcaseEntry = {
  word: string
  wordBrushWidth: number
  clips: readonly LaunchShowcaseClip[]
}

/**
 * Voices are numbered by their order here: takes C, A, B become voices 1, 2, 3.
 */
export const LAUNCH_SHOWCASE: readonly LaunchShowcaseEntry[] = LAUNCH_SHOWCASE_PHRASES.map(
  (phrase) => ({
    word: phrase.targetWord,
    wordBrushWidth: phrase.wordBrushWidth,
    clips: phrase.takes.map(({ poster, video, styleEn, styleZh }, index) => ({
      poster,
      video,
      glossEn: `${styleEn} · Voice ${index + 1}/3`,
      glossZh: `${styleZh} · 原声 ${index + 1}/3`,
      meaningEn: `“${phrase.meaningEn}”`,
      meaningZh: `「${phrase.meaningZh}」`,
      sentenceBefore: phrase.sentenceBefore,
      sentenceTarget: phrase.sentenceTarget,
      sentenceAfter: phrase.sentenceAfter,
    })),
  }),
)

export const VOICE_COUNT = 3

export const wrapVoice = (index: number) => wrap(index, VOICE_COUNT)
export const wrapWord = (index: number) => wrap(index, LAUNCH_SHOWCASE.length)

/**
 * Adding `count` repairs a negative remainder: -1 of 3 gives -1, then 2, and 2 stays. An index of
 * 3 gives 0.
 */
const wrap = (index: number, count: number) => ((index % count) + count) % count
