import type { VideoPoolTier } from '@/onboarding/pool/OnboardingClipEntry'

export type GoalId = 'anime' | 'travel' | 'jlpt' | 'zero'
export type LevelId = 'nothing' | 'words' | 'basic_conversations' | 'various_topics' | 'advanced'
export type PainId = 'subtitles' | 'speed' | 'structure' | 'habit'
export type DailyWords = 5 | 10 | 15 | 20
export type SubtitleModeChoice = 'bilingual' | 'target'
export type AudioSequenceChoice = 'clip' | 'contrast' | 'word_first'
export type ReminderTime = '08:30' | '12:30' | '20:00' | '22:00'

/** What the questionnaire holds in memory. Only goal, level and pace outlive it. */
export type MagicAnswers = {
  goal: GoalId
  level: LevelId
  /** Never empty. */
  pains: readonly PainId[]
  /** The one that was pressed last, whether that added or removed it. */
  lastPain: PainId
  subtitleMode: SubtitleModeChoice
  audioSequence: AudioSequenceChoice
  dailyWords: DailyWords
  reminderTime: ReminderTime
}

/** Every question has an answer from the start, so no button waits for a choice. */
export const DEFAULT_MAGIC_ANSWERS: MagicAnswers = {
  goal: 'anime',
  level: 'words',
  pains: ['subtitles'],
  lastPain: 'subtitles',
  subtitleMode: 'bilingual',
  audioSequence: 'contrast',
  dailyWords: 10,
  reminderTime: '20:00',
}

export function resolveVideoPoolTier(level: string): VideoPoolTier {
  if (level === 'nothing' || level === 'words') return 'T1_intro'
  if (level === 'basic_conversations') return 'T2_a1'
  return level === 'various_topics' ? 'T3_a2' : 'T4_b1'
}

export const magicDailyWordsToMinutes = (words: number): number =>
  [5, 10, 15].find((minutes) => words <= minutes) ?? 20
