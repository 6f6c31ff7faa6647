import type { CourseVideoWindow } from '@/course/content/courseVideo'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { httpFetch } from '@/lib/http/httpFetch'
import {
  japaneseSubtitleChunks,
  type SubtitleToken,
} from '@/playback/subtitles/japaneseSubtitleChunks'
import {
  courseClipTranscriptQuery,
  type CourseClipTranscript,
} from '../services/courseClipTranscript'
import type { CardRequest, HostContext } from './HostContext'
import { asksForLine, cardSpeech, lineSpeech, speechKeyOf } from './pageSpeech'
import type { CourseMedia, CoursePageTranscript } from './protocol'

/** On a phone the application speaks, and hands out tickets for videos. */
export const nativeMedia = {
  async media(request: CardRequest, host: HostContext): Promise<CourseMedia> {
    const window = videoOf(request)
    const [ticket, transcript] = await Promise.all([
      request.params.transcriptOnly ? null : playbackTicket(window, host),
      host.client.fetchQuery(transcriptQueryOf(window, host)),
    ])
    return { ...ticket, transcript: transcript && pageTranscript(transcript, window.startMs) }
  },

  async audio(request: CardRequest, host: HostContext): Promise<object> {
    const { speech, lesson, client, isActive } = host
    const key = speechKeyOf(request)
    const build = async () => {
      if (!asksForLine(request)) return cardSpeech(request, lesson.id)
      const transcript = await client.fetchQuery(transcriptQueryOf(videoOf(request), host))
      if (!transcript) throw new LocalizedError('当前视频的标准发音未就绪')
      return lineSpeech(request, lesson.id, {
        text: transcript.targetText,
        clip: transcript.pronunciation,
      })
    }
    if (request.params.action !== 'stop') await speech.play(key, build, isActive)
    else if (speech.key === key) speech.stop()
    return { native: true }
  },
}

export function transcriptQueryOf(
  window: CourseVideoWindow,
  { spaceId, tickets }: Pick<HostContext, 'spaceId' | 'tickets'>,
) {
  const { clipId, digest } = window
  return courseClipTranscriptQuery(spaceId, { clipId, digest, view: tickets.mediaView(window) })
}

function videoOf({ card, material }: CardRequest): CourseVideoWindow {
  if (material?.kind !== 'video') throw new Error('Unknown course video')
  return { ...material, cardId: card.id }
}

/** A page can send no headers with a video, so it needs an address that opens by itself. */
async function playbackTicket(window: CourseVideoWindow, { tickets, signal }: HostContext) {
  const { uri, headers, expiresAt, window: excerpt } = await tickets.resolveSource(window, signal)
  if (excerpt) return { uri, expiresAt, ...excerpt }
  // The address may end in a ticket already, which must stay whole.
  const exchange = uri.replace(/\?|$/, '/playback$&')
  const response = await httpFetch(exchange, { method: 'POST', headers, signal })
  if (!response.ok) throw new LocalizedError('视频播放凭据暂不可用，请重试')
  return (await response.json()) as object
}

/** With its timings in the times of the lesson's material. */
function pageTranscript(transcript: CourseClipTranscript, startMs: number): CoursePageTranscript {
  const offsetMs = startMs - (transcript.playbackStartMs ?? startMs)
  const shifted = ({ timing, ...token }: SubtitleToken): SubtitleToken => ({
    ...token,
    timing: timing && { startMs: timing.startMs + offsetMs, endMs: timing.endMs + offsetMs },
  })
  const chunks =
    japaneseSubtitleChunks(transcript)?.map((chunk) => ({
      ...chunk,
      words: chunk.words.map((word) => ({ ...word, tokens: word.tokens.map(shifted) })),
    })) ?? null
  const tokens = (chunks ?? [])
    .flatMap(({ words }) => words)
    .flatMap((word) => word.tokens)
    .map(({ key, literal, reading, romanization, timing, explanation }) => ({
      id: key,
      text: literal,
      reading,
      romanization,
      timing,
      explanation,
    }))
  return {
    targetText: transcript.targetText,
    translation: transcript.supportTranslation,
    chunks,
    tokens,
  }
}
