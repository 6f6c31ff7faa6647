/*
 * Reduces a lesson's cards to what the guide shows: distinct phrases in card order, and one note.
 * Cards that don't teach are passed over. Each phrase gets its speech here, so later code needs
 * neither the card nor its audio id.
 */
import { courseSpeechSource, forLesson } from '@/course/content/courseSpeech'
import type { CourseCard, CourseFocus } from '@/course/model/CourseCard'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { PlayableSpeech } from '@/media/speech/speechRequest'
import { spokenTarget } from '@/media/speech/speechText'

export type ChapterGuideTarget = {
  text: string
  reading?: string
  meaning?: string
  speech?: PlayableSpeech
}

export type ChapterGuideContent = { targets: readonly ChapterGuideTarget[]; note?: string }

/** What a lesson's teaching cards show: each word or phrase once, and the first explanation. */
export function chapterGuideContent(
  lessonId: string,
  { cards }: Pick<CourseEnvelope, 'cards'>,
): ChapterGuideContent {
  const targets = new Map<string, ChapterGuideTarget>()
  let note: string | undefined
  for (const card of cards) {
    if (card.activity?.kind !== 'teaching') continue
    const { content, focus } = card.activity
    // Runs before the checks for a phrase, so a card that is skipped below can still give the
    // note. Once a text is found, later cards don't replace it.
    note ??= content.find((block) => block.kind === 'text')?.text
    const taught = focus ?? content.find((block) => block.kind === 'utterance')
    if (!taught?.text) continue
    const { text, reading, meaning } = taught
    // An absent field becomes `null` in the key: 猫 with no reading and the meaning `kitten` gives
    // `["猫",null,"kitten"]`, which differs from the key with ねこ and `cat`.
    const key = JSON.stringify([text, reading, meaning])
    if (targets.has(key)) continue
    targets.set(key, { text, reading, meaning, speech: speechOf(taught, { card, lessonId }) })
  }
  return { targets: [...targets.values()], note }
}

/**
 * The source found by the audio id comes first, then the spoken text tied to the lesson. With
 * neither, the result is empty and the phrase gets no play button.
 */
function speechOf(taught: CourseFocus, { card, lessonId }: { card: CourseCard; lessonId: string }) {
  const spoken = spokenTarget(taught)
  return (
    courseSpeechSource(card, taught.audioMaterialId, lessonId) ??
    (spoken && forLesson(spoken, lessonId))
  )
}
