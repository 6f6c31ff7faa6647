import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ContentClip, MediaFile } from './Content.ts'

export const MEDIA_FOLDER = join(import.meta.dirname, 'built/media')
export const MANIFEST_FILE = join(import.meta.dirname, 'built/manifest.generated.json')
export const ASSETS_FOLDER = join(import.meta.dirname, '../../assets')

/**
 * What `scripts/make-content.ts` has made. Each key spells all of the source that went into its
 * files, so a changed source finds nothing here until the script has run again.
 */
export type Manifest = {
  clips: Record<string, BuiltClip>
  /** The onboarding's videos. */
  takes: Record<string, MediaFile>
  recordings: Record<string, MediaFile>
  kana: Record<string, MediaFile>
  /** From Simplified to Traditional Chinese. */
  traditional: Record<string, string>
}

export type BuiltClip = Pick<ContentClip, 'media' | 'poster'> & {
  /** Start and end of each mora, in milliseconds. */
  moras: [number, number][]
}

let manifest: Manifest | undefined

export const getManifest = (): Manifest =>
  (manifest ??= JSON.parse(readFileSync(MANIFEST_FILE, 'utf8')) as Manifest)

export function built<T>(table: Record<string, T>, key: string): T {
  const made = table[key]
  if (made) return made
  throw new Error(`Nothing was made for "${key}": run node scripts/run.mjs make-content`)
}

export const recordingKey = (spoken: { text: string; reading: string; accent?: number }) =>
  [spoken.text, spoken.reading, spoken.accent ?? ''].join('|')

/** Below the assets. */
export function kanaFile(kana: string): string {
  const codes = [...kana].map((letter) => letter.charCodeAt(0).toString(16))
  return `kana-chart/audio/${codes.join('-')}.wav`
}
