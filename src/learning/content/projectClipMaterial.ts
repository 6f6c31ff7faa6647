/*
 * Turns a clip's stored material, whose shape is not known beforehand, into the record shown for a
 * word's review or the one shown elsewhere. Both paths start at readClip, which checks the id, the
 * record and the target text, and then share the helpers for appearance, texts and playback
 * window. They differ in the tokens they keep: a review needs tokens with an identity, the other
 * path doesn't. A broken optional part is left out or gets a default, while a broken id or an
 * absent text gives null for the whole clip. Only the set of logged keys lasts between calls.
 */
import { asPublicId, hexDigest, normalizeUuid, offsetMs } from '@/lib/ids/publicIds'
import { resourceVersionsOf } from '@/lib/replica/resourceVersions'
import { debugLog } from '@/lib/telemetry/debugLog'
import { asNumber, asRecord, asText, isFilled, isRecord } from '@/lib/valueChecks'
import type {
  ClipMaterial,
  ClipPoster,
  ClipProjection,
  ClipSource,
  StoredClipMaterial,
  WordToken,
} from './ClipMaterial'
import type { ClipTranscript, TranscriptToken } from './ClipTranscript'
import { japaneseAnalysisOf } from './japaneseAnalysis'

// The feed tells a changed material by comparing these records as JSON: keep the order of the fields.

type Json = Record<string, unknown>

/**
 * The clip as it is shown for the word `targetIdentityId` (empty for none), or null when it has no
 * word to learn. `savedClipIds` are hyphenated UUIDs.
 */
export function projectClipMaterial(
  clipId: string,
  material: unknown,
  targetIdentityId: string,
  savedClipIds: ReadonlySet<string>,
): ClipMaterial | null {
  const clip = readClip(clipId, material)
  if (!clip) return null
  const { stored } = clip
  // flatMap filters and maps at once: a null token becomes an empty list and vanishes.
  const tokens = clip.tokens.flatMap((token) => wordToken(token, targetIdentityId) ?? [])
  if (tokens.length === 0) return null
  // The stored ids win if at least one is valid. Otherwise the ids of the kept tokens stand in, so
  // the list is not empty either way.
  const listed = listOf(stored.identityIds).flatMap((id) => asPublicId('idn_', id) ?? [])
  const identityIds = listed.length > 0 ? listed : tokens.map(({ identityId }) => identityId)
  // Spreading the text counts code points, so a character outside the basic plane counts once
  // here, though it takes two units in the tokens' UTF-16 offsets.
  return {
    ...appearanceOf(clip),
    transcript: { ...textsOf(clip), tokens },
    originalTextLength: asNumber(stored.originalTextLength ?? [...clip.targetText].length),
    identityIds: [...new Set(identityIds)],
    mediaDigest: materialDigest(stored),
    ...windowOf(stored),
    contentProjectionDigest: hexDigest(stored.contentProjectionDigest) ?? '',
    targetSubtitleId: stored.targetSubtitleId ? asText(stored.targetSubtitleId) : undefined,
    isClipSaved: savedClipIds.has(normalizeUuid(clipId) ?? ''),
  }
}

/** The clip as it is shown outside a word's review: it needs a subtitle, and nothing else. */
export function projectClipProjection(
  clipId: string,
  material: unknown,
  playbackUri?: string,
): ClipProjection | null {
  const clip = readClip(clipId, material)
  if (!clip) return null
  // Tokens without an identity stay, and an empty list is accepted, unlike in projectClipMaterial.
  const tokens = clip.tokens.flatMap((token) => storedToken(token) ?? [])
  return {
    contentProjectionDigest: hexDigest(clip.stored.contentProjectionDigest),
    ...appearanceOf(clip),
    transcript: { ...textsOf(clip), tokens },
    ...(playbackUri && { playbackUri }),
    ...windowOf(clip.stored),
  }
}

export const materialDigest = (material: unknown): string | undefined =>
  hexDigest(asRecord(material).mediaDigest)

/**
 * All three titles must be filled, or there is no source at all.
 */
export function sourceOf(source: unknown): ClipSource | undefined {
  const { titles, season, episode } = asRecord(source)
  const { en, 'zh-CN': simplified, 'zh-Hant': traditional } = asRecord(titles)
  if (!isFilled(en) || !isFilled(simplified) || !isFilled(traditional)) return undefined
  // A season is kept only beside an episode: season 2 alone gives just the titles, while episode 5
  // alone is kept. A zero is no count and is dropped.
  return {
    titles: { en, 'zh-CN': simplified, 'zh-Hant': traditional },
    ...(isCount(episode) && { ...(isCount(season) && { season }), episode }),
  }
}

type Clip = {
  clipId: string
  stored: StoredClipMaterial
  transcript: Json
  targetText: string
  tokens: Json[]
}

function readClip(id: string, stored: unknown): Clip | null {
  const clipId = asPublicId('clp_', id)
  if (!clipId || !isRecord(stored)) return null
  const transcript = asRecord(stored.transcript)
  const { targetText, tokens } = transcript
  if (!isFilled(targetText)) return null
  // Tokens that are no list become an empty one, and entries that are no records are skipped, so
  // bad tokens never make the clip itself null.
  return { clipId, stored, transcript, targetText, tokens: listOf(tokens).filter(isRecord) }
}

function appearanceOf({ clipId, stored }: Clip) {
  return {
    clipId,
    resourceVersions: resourceVersionsOf(stored.resourceVersions),
    poster: posterOf(stored.poster),
    source: sourceOf(stored.source),
  }
}

/**
 * A start of 0 is kept, but an end of 0 becomes undefined, which means that no end is given.
 */
function windowOf(stored: StoredClipMaterial) {
  return {
    playbackStartMs: offsetMs(stored.playbackStartMs),
    playbackEndMs: offsetMs(stored.playbackEndMs) || undefined,
  }
}

/**
 * All or nothing: a poster without a valid digest or with a size of 0 is left out, so callers
 * never meet a half-filled one.
 */
export function posterOf(poster: unknown): ClipPoster | undefined {
  const { digest: stored, byteCount, width, height } = asRecord(poster)
  const digest = hexDigest(stored)
  // TypeScript carries the checks in this constant over to the next line, which is why the values
  // need no casts there.
  const isWhole = digest && isCount(byteCount) && isCount(width) && isCount(height)
  return isWhole ? { digest, byteCount, width, height } : undefined
}

function textsOf(clip: Clip): Omit<ClipTranscript, 'tokens'> {
  const { transcript, targetText } = clip
  const japaneseAnalysis = japaneseAnalysisOf(transcript.japaneseAnalysis, targetText)
  // The clip is still shown without its analysis; the log is the only trace.
  if (!japaneseAnalysis) logMissingAnalysis(clip)
  return {
    targetText,
    supportLanguage: optionalText(transcript.supportLanguage),
    japaneseAnalysis,
    supportTranslation: optionalText(transcript.supportTranslation),
    transliteration: optionalText(transcript.transliteration),
  }
}

/**
 * Covers hiragana, katakana and the main block of kanji. It has no global flag, so test() keeps no
 * position from one call to the next.
 */
const KANA_OR_KANJI = /[\u3040-\u30ff\u4e00-\u9fff]/
/**
 * Lives as long as the module and holds at most two keys for a clip, one for each reason.
 */
const logged = new Set<string>()

function logMissingAnalysis({ clipId, transcript, targetText }: Clip): void {
  const reason = transcript.japaneseAnalysis == null ? 'missing' : 'invalid'
  const key = `${clipId} ${reason}`
  // A text such as "OK" is not logged, as it has no Japanese to analyse. A clip that is first
  // missing and later invalid is logged twice, since the reason is part of the key.
  if (!KANA_OR_KANJI.test(targetText) || logged.has(key)) return
  logged.add(key)
  debugLog('subtitle', 'japanese analysis unavailable', { clipId, reason })
}

/**
 * isTarget is worked out anew from the identity. An empty target id matches no token, because a
 * token without an identity has already been turned away.
 */
function wordToken(token: Json, targetIdentityId: string): WordToken | null {
  const place = placeOf(token)
  const identityId = asPublicId('idn_', token.identityId)
  // A token from 3 to 3, or one without offsets, covers no text and is dropped here, though
  // storedToken would keep it.
  const hasLength = asNumber(token.endUtf16 ?? 0) > asNumber(token.startUtf16 ?? 0)
  if (!place || !identityId || !hasLength) return null
  return {
    ...place,
    isTarget: identityId === targetIdentityId,
    identityId,
    authorityKey: asText(token.authorityKey),
    ruby: rubyOf(token),
    timing: timingOf(token),
  }
}

/**
 * Here the stored isTarget flag is taken over, as there is no target word to compare with.
 */
function storedToken(token: Json): TranscriptToken | null {
  const place = placeOf(token)
  if (!place) return null
  const identityId = asPublicId('idn_', token.identityId)
  return {
    ...place,
    isTarget: Boolean(token.isTarget),
    timing: timingOf(token),
    ...(identityId && { identityId }),
    ruby: rubyOf(token),
  }
}

/**
 * Shared by both kinds of token. A missing offset counts as 0, but one that is not finite makes
 * the token null. The id is trimmed and the surface is not, since its spaces belong to the text.
 */
function placeOf(token: Json) {
  const tokenId = asText(token.tokenId).trim()
  const surface = asText(token.surface)
  const startUtf16 = Math.trunc(asNumber(token.startUtf16 ?? 0))
  const endUtf16 = Math.trunc(asNumber(token.endUtf16 ?? 0))
  const isPlaced = Number.isFinite(startUtf16) && Number.isFinite(endUtf16)
  return tokenId && surface && isPlaced ? { tokenId, surface, startUtf16, endUtf16 } : null
}

/**
 * Needs two whole numbers with 0 <= start <= end, so 500 to 500 passes. Anything else removes the
 * timing and leaves the token.
 */
function timingOf({ timing }: Json): TranscriptToken['timing'] {
  const { startMs, endMs } = asRecord(timing)
  const isOrdered = isInteger(startMs) && isInteger(endMs) && 0 <= startMs && startMs <= endMs
  return isOrdered ? { startMs, endMs } : undefined
}

/**
 * One bad segment rejects the whole list, while a missing reading is allowed. The result is the
 * stored array itself, not a copy.
 */
export function rubyOf({ ruby }: Json): TranscriptToken['ruby'] {
  const isSegment = ({ base, reading }: Json) =>
    typeof base === 'string' && typeof (reading ?? '') === 'string'
  return Array.isArray(ruby) && ruby.map(asRecord).every(isSegment) ? ruby : undefined
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const optionalText = (value: unknown) => (typeof value === 'string' ? value : undefined)
/**
 * Turns away numeric strings, NaN, fractions and numbers too large to be exact.
 */
const isInteger = (value: unknown): value is number => Number.isSafeInteger(value)
const isCount = (value: unknown): value is number => isInteger(value) && value > 0
