import { readJsonFile } from '@/lib/readJsonFile'
import { asRecord } from '@/lib/valueChecks'
import { files } from '@/platform/files'
import type { FilePath } from '@/platform/files/contract'
import { pinnedDirectory } from './speechCache'
import { isPronunciationRecording, type PronunciationRecording } from './speechRecording'

const MOST_RECORDINGS = 4000
const path = (): FilePath => `${pinnedDirectory()}/lazy-pronunciations.json`

/** The recordings that the server made on demand, all in one version of its voice. */
export function openLazyPronunciationStore() {
  const saved = asRecord(readJsonFile(path())?.value)
  let version = normalizeVoiceVersion(saved.version)
  const recordings = new Map(validRecordings(saved.recordings))

  function persist(): void {
    const excess = Math.max(0, recordings.size - MOST_RECORDINGS)
    for (const key of [...recordings.keys()].slice(0, excess)) recordings.delete(key)
    try {
      const text = JSON.stringify({ version, recordings: Object.fromEntries(recordings) })
      files.writeTextSync(path(), text)
    } catch {
      // The next run asks the server again.
    }
  }

  return {
    get: (key: string) => recordings.get(key),
    /** Takes what is valid of an object from pronunciation keys to recordings. */
    add(delivered: unknown): void {
      const valid = validRecordings(delivered)
      for (const [key, recording] of valid) recordings.set(key, recording)
      if (valid.length > 0) persist()
    },
    /** Tells whether the voice is another one. Then all that was recorded is forgotten. */
    adoptVersion(value: unknown): boolean {
      const next = normalizeVoiceVersion(value)
      if (!next || next === version) return false
      version = next
      recordings.clear()
      persist()
      return true
    },
  }
}

function normalizeVoiceVersion(value: unknown): string | undefined {
  const version = typeof value === 'string' ? value.trim() : ''
  return /^[^\s\p{Cc}]{1,256}$/u.test(version) && version.includes(':') ? version : undefined
}

function validRecordings(value: unknown): [string, PronunciationRecording][] {
  return Object.entries(asRecord(value)).flatMap(([key, recording]) =>
    isPronunciationRecording(recording) ? [[key, recording]] : [],
  )
}
