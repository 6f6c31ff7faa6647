import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { japaneseSubtitleChunks } from './japaneseSubtitleChunks'
import { perTranscript } from './perTranscript'
import { boundWords } from './subtitleUnits'

/** The parts of the line that are being spoken, by token key and by token id. */
export function playingSubtitleWords(transcript: ClipTranscript, positionMs: number): string[] {
  if (!Number.isFinite(positionMs) || positionMs < 0) return []
  return timedParts(transcript)
    .filter(({ startMs, endMs }) => startMs <= positionMs && positionMs <= endMs)
    .map(({ id }) => id)
}

// Asked at every report of the player's position.
const timedParts = perTranscript((transcript) => {
  const tokens = (japaneseSubtitleChunks(transcript) ?? [])
    .flatMap(({ words }) => words)
    .flatMap((word) => word.tokens)
    .flatMap(({ key, timing }) => (timing ? [{ id: key, ...timing }] : []))
  const words = boundWords(transcript).flatMap(({ tokenId, timing }) =>
    timing && isSpan(timing) ? [{ id: tokenId, ...timing }] : [],
  )
  return [...tokens, ...words]
})

function isSpan({ startMs, endMs }: { startMs: number; endMs: number }): boolean {
  return Number.isInteger(startMs) && Number.isInteger(endMs) && 0 <= startMs && startMs <= endMs
}
