import type { RubySegment } from '@/learning/content/ClipTranscript'

/** One step of a lesson. A lesson may come from a newer release, so only its name is certain. */
export type CourseCard = {
  id: string
  revision: number
  schemaVersion?: number
  title?: string
  category?: 'presentation' | 'exercise'
  activity?: CourseActivity
  materials?: readonly CourseMaterial[]
}

export type CourseActivity = PresentationActivity | ExerciseActivity
export type PresentationActivity = TeachingActivity | FlashcardActivity
export type ExerciseActivity =
  ChoiceActivity | GapSelectActivity | TapCompleteActivity | WordOrderActivity | WriteActivity

/** "listeningOnly": the main content has to be heard, not read. */
type Cued = { cuePolicy?: string }

type Exercise = Cued & {
  prompt: readonly CourseBlock[]
  feedback?: {
    explanation?: readonly CourseBlock[]
    correct?: readonly CourseBlock[]
    incorrect?: readonly CourseBlock[]
  }
  /** "correct": there is no going on before the answer is right. */
  completion?: string
}

export type TeachingActivity = Cued & {
  kind: 'teaching'
  purpose: string
  completion: string
  content: readonly CourseBlock[]
  focus?: CourseFocus
}

/** The word that is taught. */
export type CourseFocus = {
  text?: string
  reading?: string
  meaning?: string
  audioMaterialId?: string
  pronunciation?: { text: string; reading: string }
}

export type FlashcardActivity = Cued & {
  kind: 'flashcard'
  prompt: readonly CourseBlock[]
  answer: readonly CourseBlock[]
}

export type CourseOption = { id: string; content: readonly CourseBlock[] }
export type CourseChoice = { options: readonly CourseOption[]; correctOptionId: string }
export type ChoiceActivity = Exercise & CourseChoice & { kind: 'choice' }

export type SentencePart = (WithRuby & { slotId?: undefined }) | { slotId: string }

/** `ruby` tells which reading stands over which kanji. */
export type WithRuby = { text: string; ruby?: readonly RubySegment[] }

export type GapSelectActivity = Exercise & {
  kind: 'gapSelect'
  sentence: readonly SentencePart[]
  gaps: readonly (CourseChoice & { id: string })[]
}

export type TapCompleteActivity = Exercise & {
  kind: 'tapComplete'
  sentence: readonly SentencePart[]
  gaps: readonly { id: string; correctTokenId: string }[]
  tokens: readonly (WithRuby & { id: string; reading?: string })[]
}

export type WordOrderActivity = Exercise & {
  kind: 'wordOrder'
  tokens: readonly { id: string; text: string }[]
  acceptedOrders?: readonly (readonly string[])[]
  prefix?: string
  suffix?: string
}

export type WriteActivity = Exercise & {
  kind: 'write'
  tracingId: string
  target: string
  assessment: string
}

export type CourseBlock = TextBlock | UtteranceBlock | ImageBlock | AudioBlock | VideoBlock
export type TextBlock = { kind: 'text'; text: string }
export type UtteranceBlock = WithRuby & {
  kind: 'utterance'
  reading?: string
  meaning?: string
  /** Its standard pronunciation. */
  audioMaterialId?: string
  identityId?: string
}
export type ImageBlock = { kind: 'image'; materialId: string }
export type AudioBlock = { kind: 'audio'; materialId: string }
export type VideoBlock = {
  kind: 'video'
  /** Any of these shows what the card is about. */
  materialIds: readonly string[]
  display: string
  captions?: { mode: string; cues?: readonly { startMs: number; endMs: number }[] }
}

export type CourseMaterial = VideoMaterial | AudioMaterial | ImageMaterial
export type VideoMaterial = {
  kind: 'video'
  id: string
  clipId: string
  digest: string
  startMs: number
  endMs: number
  fallbackText?: string
  /** "present": the picture itself shows text. */
  embeddedText?: string
}
/** A recording has an address, speech is made from its text. */
export type AudioMaterial = {
  kind: 'audio'
  id: string
  uri?: string
  text?: string
  language?: string
  reading?: string
}
export type ImageMaterial = { kind: 'image'; id: string }
