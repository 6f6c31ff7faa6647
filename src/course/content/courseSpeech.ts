/*
 * Decides what is played for a card's audio and fetches some of it early. A material becomes a
 * packaged kana recording, a file address or a request for generated speech, tried in that order.
 * Preloading builds the same requests through the same functions as playing does, and passes on
 * those that carry text.
 */
import { cardAutoplayAudioId } from '@/course/model/cardAutoplayAudioId'
import { cardBlocks } from '@/course/model/cardContent'
import type { CourseCard, CourseMaterial } from '@/course/model/CourseCard'
import { hiraganaTable } from '@/course/syllabary/hiraganaTable'
import { kanaRecordingKey } from '@/media/speech/kanaRecordingKey'
import { prepareLazyPronunciations } from '@/media/speech/lazyPronunciations'
import type { SpeechRequest } from '@/media/speech/speechRequest'
import { preloadSpeech } from '@/media/speech/speechSource'
import { speechText, spokenTarget } from '@/media/speech/speechText'

/**
 * The three forms are told apart by their keys: kana, uri or text.
 */
export type CourseSpeechRequest =
  { kana: string; context: string } | { uri: string; context: string } | SpeechRequest

const RECORDED_KANA = new Set(
  hiraganaTable.groups.flatMap(({ rows }) => rows.flat()).filter(Boolean),
)
const PRELOADED_FILES = 2

/** A lesson's speech stays on the device, and the system's voice is no model to learn from. */
export const forLesson = (request: SpeechRequest, courseLessonId?: string): SpeechRequest => ({
  ...request,
  courseLessonId,
  persist: true,
  noSystemFallback: true,
})

export function courseSpeechSource(
  card: CourseCard,
  materialId: string | undefined,
  courseLessonId?: string,
): CourseSpeechRequest | undefined {
  const material = card.materials?.find(({ id }) => id === materialId)
  if (material?.kind !== 'audio') return undefined
  // Names card, material and revision, as in card/s@1, so a revised card gets a new context.
  const context = `${card.id}/${material.id}@${card.revision}`
  const kana = courseKanaRecording(material)
  if (kana) return { kana, context }
  if (material.uri) return { uri: material.uri, context }
  const { text = '', language } = material
  // The text must match as well as the id, or a reading meant for other words could be applied to
  // this audio.
  const utterance = cardBlocks(card)
    .filter((block) => block.kind === 'utterance')
    .find((block) => block.audioMaterialId === material.id && block.text === text)
  // The material's own reading wins over the utterance's.
  const reading = material.reading ?? utterance?.reading
  return forLesson(
    { context, text, language, reading, identityId: utterance?.identityId },
    courseLessonId,
  )
}

/** The word that a teaching card is about. */
export function courseFocusSpeech(
  { activity }: CourseCard,
  courseLessonId?: string,
): SpeechRequest | undefined {
  const target = activity?.kind === 'teaching' ? spokenTarget(activity.focus) : undefined
  return target && forLesson(target, courseLessonId)
}

/** Never fails: what can't be fetched now is tried again when it is played. */
export async function preloadCourseSpeech(
  card: CourseCard | undefined,
  signal: AbortSignal,
  courseLessonId?: string,
): Promise<void> {
  if (!card || signal.aborted) return
  // The set keeps insertion order: the sound that plays by itself comes first and isn't repeated
  // when the materials list it again. An undefined id finds no material and is filtered out below.
  const ids = new Set([cardAutoplayAudioId(card), ...(card.materials ?? []).map(({ id }) => id)])
  const requests = [
    courseFocusSpeech(card, courseLessonId),
    ...[...ids].map((id) => courseSpeechSource(card, id, courseLessonId)),
  ].filter((request) => request !== undefined && 'text' in request)
  if (requests.length === 0) return
  await prepareLazyPronunciations(requests)
  // The focus word leads the list, so with a focus and an autoplay sound that both need speech,
  // those are the two files fetched.
  for (const request of requests.slice(0, PRELOADED_FILES)) {
    if (signal.aborted) return
    await preloadSpeech(request).catch(() => {})
  }
}

/** The key of the packaged recording, when the material is one kana and is read as that. */
export function courseKanaRecording(material: CourseMaterial): string | undefined {
  if (material.kind !== 'audio' || material.uri) return undefined
  const { text = '', reading, language = 'ja' } = material
  const key = kanaRecordingKey(text)
  // Accepts ja and ja-JP, but not a longer code that merely begins with ja. The spoken form must
  // give the same key as the written one: は read as わ fails this and goes to generated speech.
  const isRecorded =
    /^ja(-|$)/i.test(language) &&
    RECORDED_KANA.has(key) &&
    kanaRecordingKey(speechText({ text, reading })) === key
  return isRecorded ? key : undefined
}
