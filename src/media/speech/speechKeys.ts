import { SPEECH_LANGUAGE, type ClipPronunciation, type SpeechRequest } from './speechRequest.ts'
import { profile } from './voiceProfile.ts'

// Keys name a spoken text in the indexes that the server publishes, so they have to be spelled as it
// spells them, to the last character.

/** Names a word in the voice of the packaged recordings. The text stays as it is written. */
export function speechKey({ text, reading, language }: SpeechRequest): string {
  return JSON.stringify([profile.id, language || SPEECH_LANGUAGE, text, reading || text])
}

export function pronunciationKey({ text, reading, language }: SpeechRequest): string {
  const spoken = [text, reading || text].map((each) => each.normalize('NFC'))
  return JSON.stringify([language || SPEECH_LANGUAGE, ...spoken])
}

/** Names a line that is spoken as in one version of a clip's subtitles. */
export function clipPronunciationKey(clip: ClipPronunciation, text: string): string {
  const { clipId, mediaDigest, subtitleId, resourceVersion } = clip
  const id = clipId.replace(/^clp_/, '').replaceAll('-', '').toLowerCase()
  const line = text.normalize('NFC')
  return JSON.stringify(['clip-line', id, mediaDigest, subtitleId, resourceVersion, line])
}

/** Which of the 256 indexes holds a key: the first byte of its FNV-1a hash over UTF-16 units. */
export function pronunciationShard(key: string): string {
  let hash = 0x811c9dc5
  for (let index = 0; index < key.length; index += 1) {
    hash = Math.imul(hash ^ key.charCodeAt(index), 0x01000193)
  }
  return (hash >>> 24).toString(16).padStart(2, '0')
}
