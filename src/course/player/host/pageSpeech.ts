import {
  courseFocusSpeech,
  courseSpeechSource,
  forLesson,
  type CourseSpeechRequest,
} from '@/course/content/courseSpeech'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { SPEECH_LANGUAGE, type ClipPronunciation } from '@/media/speech/speechRequest'
import { SPEECH_UNAVAILABLE } from '@/media/speech/speechSource'
import type { CardRequest } from './HostContext'

export function speechKeyOf({ card, params: { target, materialId = '' } }: CardRequest): string {
  return `${card.id}/${target === 'focus' ? 'focus/' : ''}${String(materialId)}@${card.revision}`
}

/** The card's word, or one of its audio materials. */
export function cardSpeech(request: CardRequest, lessonId: string): CourseSpeechRequest {
  const { card, material, params } = request
  if (params.target === 'focus') {
    const focus = courseFocusSpeech(card, lessonId)
    if (!focus) throw new LocalizedError(SPEECH_UNAVAILABLE)
    return { ...focus, context: speechKeyOf(request) }
  }
  const speech = courseSpeechSource(card, material?.id, lessonId)
  if (!speech) throw new Error('Unknown course audio')
  return speech
}

/** What is said in a video, in the standard voice. */
export function lineSpeech(
  request: CardRequest,
  lessonId: string,
  line: { text: string; clip?: ClipPronunciation },
) {
  return forLesson({ ...line, context: speechKeyOf(request), language: SPEECH_LANGUAGE }, lessonId)
}

export const asksForLine = ({ material, params }: CardRequest) =>
  params.target !== 'focus' && material?.kind === 'video'
