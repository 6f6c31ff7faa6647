import { toHiragana } from 'wanakana'
import type { CourseDocumentGrant } from '@/course/content/courseDocument'
import type { AudioMaterial } from '@/course/model/CourseCard'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { CoursePageTranscript, CoursePreview } from '@/course/player/host/protocol'
import type { ContentClip, Language } from '../../content/Content.ts'
import { getClip } from '../../content/contentById.ts'
import { loadContent } from '../../content/loadContent.ts'
import type { Clips } from '../clips/clips.ts'
import { readId } from '../ids.ts'
import type { Media } from '../media/media.ts'

export type LessonMedia = ReturnType<typeof createLessonMedia>

/** The videos and sounds of a lesson, as they may be played today. */
export function createLessonMedia(clips: Clips, media: Media, origin: () => string) {
  const videosOf = (lesson: CourseEnvelope) =>
    materialsOf(lesson).flatMap(({ key, material }) => {
      if (material.kind !== 'video') return []
      const window = clips.window(readId('clp_', material.clipId))
      return window.available ? { ...window, key, publicId: material.clipId } : []
    })

  return {
    grants(lesson: CourseEnvelope): Pick<CourseDocumentGrant, 'playbackWindows' | 'mediaPlayback'> {
      const videos = videosOf(lesson)
      return {
        playbackWindows: Object.fromEntries(
          videos.map(({ publicId, mediaDigest: digest, startMs, endMs }) => [
            publicId,
            { digest, startMs, endMs },
          ]),
        ),
        mediaPlayback: Object.fromEntries(
          videos.map(({ publicId, mediaDigest }) => [publicId, media.grant(mediaDigest)]),
        ),
      }
    },

    /** In a browser the page plays everything itself, so it gets addresses that need no headers. */
    preview(lesson: CourseEnvelope, language: Language): CoursePreview {
      const videos = videosOf(lesson).map(({ key, clipId, mediaDigest }) => {
        const { ticket, expiresAt } = media.grant(mediaDigest)
        const uri = `${origin()}/v1/media/${mediaDigest}?playback=${ticket}`
        return [key, { uri, expiresAt, transcript: transcriptOf(getClip(clipId)!, language) }]
      })
      const sounds = materialsOf(lesson).flatMap(({ key, material }) => {
        const path = material.kind === 'audio' && recordingPath(material)
        return path ? [[key, { uri: origin() + path }]] : []
      })
      return { media: Object.fromEntries(videos), audio: Object.fromEntries(sounds) }
    },
  }
}

const materialsOf = ({ cards }: CourseEnvelope) =>
  cards.flatMap(({ id, materials = [] }) =>
    materials.map((material) => ({ key: `${id}/${material.id}`, material })),
  )

function recordingPath({ text = '', reading = text }: AudioMaterial): string | undefined {
  const { kana, recordings } = loadContent()
  const letter = kana[toHiragana(text)]
  if (letter) return `/v1/tts/kana/${letter.digest}`
  const recording = recordings.find((each) => each.text === text && each.reading === reading)
  return recording && `/v1/tts/${recording.digest}`
}

function transcriptOf(
  { text, translation, sentences }: ContentClip,
  language: Language,
): CoursePageTranscript {
  const tokens = sentences
    .flat(2)
    .flatMap(({ parts }) => parts)
    .map((part, index) => ({ id: String(index), ...part }))
  return { targetText: text, translation: translation[language], chunks: null, tokens }
}
