/*
 * Answers the page's media and audio requests with addresses instead of playing anything. Audio is
 * looked for in order: a ready address from the speech, then one made from its text, then the
 * audio of the lesson's preview. All preview lookups share one cached query per lesson.
 */
import { LocalizedError } from '@/lib/errors/errorMessage'
import { SPEECH_UNAVAILABLE, speechSource } from '@/media/speech/speechSource'
import { readBrowserCoursePreview } from '../services/readBrowserCoursePreview'
import type { CardRequest, HostContext } from './HostContext'
import { asksForLine, cardSpeech, lineSpeech } from './pageSpeech'

/** In a browser the page plays everything itself, and is told from where. */
export const browserMedia = {
  media: async (request: CardRequest, host: HostContext) => (await previewOf(request, host)).media,

  async audio(request: CardRequest, host: HostContext): Promise<object> {
    if (request.params.action === 'stop') return { native: true }
    const speech = await speechOf(request, host)
    if (speech && 'uri' in speech) return { uri: speech.uri }
    // A failure here is swallowed so that the preview's audio still gets its chance; only when
    // that is missing too does the request fail.
    const uri =
      speech && 'text' in speech ? await speechSource(speech).catch(() => undefined) : undefined
    const playable = uri ? { uri } : (await previewOf(request, host)).audio
    if (!playable) throw new LocalizedError(SPEECH_UNAVAILABLE)
    return playable
  },
}

async function speechOf(request: CardRequest, host: HostContext) {
  if (!asksForLine(request)) return cardSpeech(request, host.lesson.id)
  const text = (await previewOf(request, host)).media?.transcript?.targetText
  return text ? lineSpeech(request, host.lesson.id, { text }) : undefined
}

async function previewOf({ card, params }: CardRequest, { client, lesson }: HostContext) {
  const { media, audio } = await client.fetchQuery({
    queryKey: ['browser-app-lesson', lesson.id],
    // With an infinite stale time, later requests reuse the cached result instead of reading the
    // preview again.
    queryFn: ({ signal }) => readBrowserCoursePreview(lesson.id, signal),
    staleTime: Infinity,
  })
  // Preview entries are keyed by card and material together, as in `card/v`.
  const key = `${card.id}/${String(params.materialId)}`
  return { media: media[key], audio: audio[key] }
}
