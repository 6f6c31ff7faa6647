import { cachePolicy } from '@/lib/query/cachePolicy'
import { createRetainCounts } from '@/lib/retainCounts'
import type { StorageUsage } from '@/media/cache/StorageUsage'
import { visitFiles } from '@/lib/visitFiles'
import { files } from '@/platform/files'
import type { FileInfo, FilePath } from '@/platform/files/contract'
import type { SpeechRecording } from './speechRecording'

/** Recordings and their indexes, trimmed to a budget. */
export const directory = (): FilePath => 'cache/tts-aoede-v1'
/** What has to be there without a network. Never trimmed, never cleared. */
export const pinnedDirectory = (): FilePath => 'documents/tts-pinned-v1'

const AUDIO_NAME = /\.(?:mp3|wav)$/
const INDEX_NAME =
  /^(?:kana-index|lazy-pronunciations|index-[\da-f]{3}|pronunciation-(?:[\da-f]{2}|(?:course|wordbook)-[A-Za-z\d][\w.:-]{0,199}))\.json$/

const retained = createRetainCounts()

/** Spares a recording from trimming and clearing, until the returned function is called. */
export const retainSpeech = ({ digest }: SpeechRecording) => retained.retain([digest])

let trimming: Promise<void> | undefined

/** Deletes the oldest files until the rest is within the budget. */
export function trim(): Promise<void> {
  trimming ??= deleteOldest().finally(() => (trimming = undefined))
  return trimming
}

async function deleteOldest(): Promise<void> {
  const kept: FileInfo[] = []
  await visitFiles(directory(), (file) => void (isSpeechFile(file) && kept.push(file)))
  let total = sizeOf(kept)
  const oldestFirst = kept.filter(isFree).sort((a, b) => (a.modifiedAt ?? 0) - (b.modifiedAt ?? 0))
  for (const { path, size } of oldestFirst) {
    if (total <= cachePolicy.speech.bytes) return
    files.remove(path)
    total -= size
  }
}

export function speechCacheUsage(): StorageUsage {
  const cached = speechFilesIn(directory())
  return {
    bytes: sizeOf([...cached, ...speechFilesIn(pinnedDirectory())]),
    reclaimableBytes: sizeOf(cached.filter(isFree)),
  }
}

export function clearSpeechCache(): void {
  for (const { path } of speechFilesIn(directory()).filter(isFree)) files.remove(path)
}

/** Keeps an index for the next start. One that can't be written is fetched again then. */
export function saveIndexFile(path: FilePath, text: string): void {
  try {
    files.writeTextSync(path, text)
    trim().catch(() => {})
  } catch {
    // The index is in memory.
  }
}

const isSpeechFile = ({ name }: FileInfo) => AUDIO_NAME.test(name) || INDEX_NAME.test(name)
const speechFilesIn = (path: FilePath) => files.list(path).filter(isSpeechFile)
const isFree = ({ name }: FileInfo) => !retained.has(name.replace(AUDIO_NAME, ''))
const sizeOf = (list: readonly FileInfo[]) => list.reduce((sum, { size }) => sum + size, 0)
