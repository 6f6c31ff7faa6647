import type { CourseCard } from '@/course/model/CourseCard'
import type { PathNode } from '@/course/model/courseDirectory'
import type { Language } from '../Content.ts'
import type { Copy, Japanese } from './phrase.ts'

export type StageSource = {
  id: string
  title: Copy
  subtitle: Copy
  /** How learners recognise that this is where they should start. */
  entryDescription: Copy
  artworkId?: string
  units: readonly UnitSource[]
}

/** A chapter of the path. */
export type UnitSource = { id: string; title: Copy; lessons: readonly LessonSource[] }

/** A stop on the path. */
export type LessonSource = {
  /** After the unit's id. Progress is kept by it, so it stays when lessons change places. */
  key: string
  title: Copy
  /** Stands beside its node in place of the title, where several lessons share one. */
  shortTitle?: string
  /** A taste of the Japanese in it. */
  example: string
  /** "practice" when left out. */
  kind?: 'practice' | 'theory' | 'review'
  artworkId?: string
  alphabet?: PathNode['alphabet']
  /** 1 when left out. To be raised when runs through the old cards shouldn't count as these. */
  revision?: number
  cards: readonly CardSource[]
}

/** Writes a card out for one language. The functions of `cards.ts` make them. */
export type CardSource = (
  edition: Edition,
) => Required<Pick<CourseCard, 'title' | 'activity' | 'materials'>>

export type Edition = CourseLibrary & {
  language: Language
  /** The same order at every build, but not the author's, who writes the right answer first. */
  shuffle<Item>(items: readonly Item[]): Item[]
}

/** The clips and words that lessons draw on. */
export type CourseLibrary = {
  /** The clip in which this sentence is said. Throws when there is none. */
  clip(sentence: string): CourseClip
  identityId(word: Japanese): string | undefined
}

export type CourseClip = Japanese & {
  clipId: string
  digest: string
  startMs: number
  endMs: number
  meaning: Copy
}
