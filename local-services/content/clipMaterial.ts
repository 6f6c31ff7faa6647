import { createHash } from 'node:crypto'
import type { ClipWord, ContentClip, Language } from './Content.ts'
import { analysisOf, tokenIdOf, transliterationOf } from './clipAnalysis.ts'
import { getWord } from './contentById.ts'

/** A clip as the application stores it, but for its versions: those change while a server runs. */
export function clipMaterial(clip: ContentClip, language: Language) {
  const transcript = {
    targetText: clip.text,
    supportLanguage: language,
    japaneseAnalysis: analysisOf(clip, language),
    supportTranslation: clip.translation[language],
    transliteration: transliterationOf(clip),
    tokens: clip.sentences.flat(2).flatMap((word) => tokenOf(clip, word) ?? []),
  }
  const { digest, bytes, width, height } = clip.poster
  return {
    transcript,
    identityIds: clip.wordIds,
    mediaDigest: clip.media.digest,
    playbackStartMs: 0,
    playbackEndMs: clip.media.durationMs,
    poster: { digest, byteCount: bytes, width, height },
    source: clip.source,
    originalTextLength: [...clip.text].length,
    contentProjectionDigest: createHash('sha256').update(JSON.stringify(transcript)).digest('hex'),
    targetSubtitleId: clip.subtitleId,
  }
}

function tokenOf(clip: ContentClip, word: ClipWord) {
  const { wordId, surface, startUtf16, ruby, parts } = word
  if (!wordId) return undefined
  return {
    tokenId: tokenIdOf(clip, word),
    surface,
    startUtf16,
    endUtf16: startUtf16 + surface.length,
    identityId: wordId,
    authorityKey: getWord(wordId)!.authorityKey,
    ruby,
    timing: { startMs: parts[0]!.timing!.startMs, endMs: parts.at(-1)!.timing!.endMs },
  }
}
