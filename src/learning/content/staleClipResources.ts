import { resourceVersionsOf, type ResourceVersions } from '@/lib/replica/resourceVersions'
import type { ClipTranscript } from './ClipTranscript'

/** A material that lacks the version of one of these is stale as a whole. */
export const clipResources: readonly string[] = ['media', 'clip', 'poster']

const JAPANESE_TEXT = ['subtitle:target:', 'subtitle-selection:target:']
const TRANSLATION = ['subtitle:support:', 'subtitle-selection:support:']
const TRANSLITERATION = ['subtitle:transliteration:', 'subtitle-selection:transliteration']
const TOKENS = ['tokens:']

/** The resources of a material of which the device knows a newer version. */
export function staleClipResources(installed: unknown, known: unknown): string[] {
  const held = resourceVersionsOf(installed)
  const newest = resourceVersionsOf(known)
  if (!clipResources.every((name) => name in held)) return [...clipResources]
  const names = new Set([...clipResources, ...Object.keys(held)])
  return [...names].filter((name) => held[name]! < (newest[name] ?? 0))
}

export function mergeResourceVersions(
  stored: ResourceVersions,
  incoming: ResourceVersions,
): ResourceVersions {
  const versions = new Map(Object.entries(stored))
  for (const [name, version] of Object.entries(incoming)) {
    versions.set(name, Math.max(versions.get(name) ?? 0, version))
  }
  return Object.fromEntries(versions)
}

/** Whether the clip can't be played from this material. */
export const mediaResourcesStale = (stale: readonly string[]): boolean =>
  stale.includes('media') || stale.includes('clip')

/** Whether tapping a word of this material would show something outdated. */
export const lookupResourcesStale = (stale: readonly string[]): boolean =>
  namesOneOf(stale, [...JAPANESE_TEXT, ...TOKENS, 'entry:', 'gloss:'])

/** The transcript without its stale parts. Nothing when the Japanese text itself is stale. */
export function readableTranscript<Transcript extends ClipTranscript>(
  transcript: Transcript,
  stale: readonly string[],
): Transcript | undefined {
  if (namesOneOf(stale, JAPANESE_TEXT)) return undefined
  return {
    ...transcript,
    ...(namesOneOf(stale, TOKENS) && { japaneseAnalysis: undefined, tokens: [] }),
    ...(namesOneOf(stale, TRANSLATION) && { supportTranslation: undefined }),
    ...(namesOneOf(stale, TRANSLITERATION) && { transliteration: undefined }),
  }
}

const namesOneOf = (names: readonly string[], prefixes: readonly string[]): boolean =>
  names.some((name) => prefixes.some((prefix) => name.startsWith(prefix)))
