import {
  pronunciationKey,
  pronunciationShard,
  speechKey,
} from '../../../src/media/speech/speechKeys.ts'
import { SPEECH_LANGUAGE, type SpeechRequest } from '../../../src/media/speech/speechRequest.ts'
import { japaneseReadingHiragana } from '../../../src/playback/subtitles/japaneseReading.ts'
import type { Recording } from '../../content/Content.ts'
import { getWord } from '../../content/contentById.ts'
import { loadContent } from '../../content/loadContent.ts'
import { publicId } from '../ids.ts'

let byText: Map<string, Recording[]> | undefined

/** Nothing is synthesised here: a text is spoken if it was recorded with the content. */
export function findRecording({ text, reading, language }: SpeechRequest): Recording | undefined {
  if ((language || SPEECH_LANGUAGE) !== SPEECH_LANGUAGE) return undefined
  byText ??= Map.groupBy(loadContent().recordings, (recording) => recording.text)
  const recorded = byText.get(text.trim().normalize('NFC')) ?? []
  if (!reading || reading === text) return recorded[0]
  return recorded.find((recording) => soundOf(recording.reading) === soundOf(reading))
}

/** Callers write readings in either script, and mark their pauses as they like. */
const soundOf = (reading: string) => japaneseReadingHiragana(reading.replace(/[\p{P}\s]/gu, ''))

export function delivered({ digest, bytes, voice }: Recording) {
  return { digest, bytes, voice, approved: true }
}

/** From pronunciation keys to recordings, for those of the texts that have one. */
export function pronunciationIndex(requests: readonly SpeechRequest[]) {
  return Object.fromEntries(
    requests.flatMap((request) => {
      const recording = findRecording(request)
      return recording ? [[pronunciationKey(request), delivered(recording)] as const] : []
    }),
  )
}

export function shardIndex(shard: string) {
  const spoken = loadContent().recordings.flatMap(({ text, reading }) => [
    { text, reading },
    { text },
  ])
  return pronunciationIndex(
    spoken.filter((each) => pronunciationShard(pronunciationKey(each)) === shard),
  )
}

export function wordbookIndex(wordIds: readonly string[]) {
  return pronunciationIndex(wordIds.flatMap((id) => getWord(id)?.recording ?? []))
}

/** The words whose ids begin with these digits. */
export function wordIndex(shard: string) {
  const words = loadContent().words.filter(({ id }) => id.startsWith(shard))
  return Object.fromEntries(
    words.map(({ id, word: text, reading, recording: { digest, bytes } }) => [
      publicId('idn_', id),
      { text, readings: { [reading]: { key: speechKey({ text, reading }), digest, bytes } } },
    ]),
  )
}
