// Makes the media of the sample content: `node scripts/run.mjs make-content`.
// Only what is new or changed in the sources is made. After a change to how things are drawn or
// spoken, name what to make again by a part of its key: `make-content kitchen`.
import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import {
  ASSETS_FOLDER,
  getManifest,
  kanaFile,
  MANIFEST_FILE,
  MEDIA_FOLDER,
} from '../local-services/content/built.ts'
import type { BuiltClip, Manifest } from '../local-services/content/built.ts'
import { clipSources, scriptKey } from '../local-services/content/clipSources.ts'
import type { Script } from '../local-services/content/clipSources.ts'
import type { MediaFile } from '../local-services/content/Content.ts'
import '../local-services/content/dictionaryEntry.ts'
import { loadContent } from '../local-services/content/loadContent.ts'
import { simplifiedTexts } from '../local-services/content/traditional.ts'
import { utteranceKey, utterances } from '../local-services/content/utterances.ts'
import type { Utterance } from '../local-services/content/utterances.ts'
import { sha256 } from '../local-services/http/call.ts'
import { encodeMp3, encodeMp4, encodePoster, encodeWav, FRAME_MS } from './content/encode.ts'
import { filmOf } from './content/film.ts'
import { KANA, writePackagedTables } from './content/packagedTables.ts'
import { joined, speakKana, speakSentence, speakWord } from './content/speech.ts'
import type { Speech } from './content/speech.ts'
import { toTraditional } from './content/toTraditional.ts'

const AT_ONCE = 4
const POSTER_SCALE = 0.6

const again = process.argv.slice(2)
const manifest = getManifest()

await bringUpToDate(manifest.kana, byKey(KANA, String), makeKana)
await bringUpToDate(manifest.recordings, byKey(utterances(), utteranceKey), makeRecording)
await bringUpToDate(manifest.clips, byKey(clipSources(), scriptKey), makeClip)
if (process.exitCode) process.exit()

const content = loadContent()
manifest.traditional = Object.fromEntries(
  [...simplifiedTexts].map((text) => [text, toTraditional(text)]),
)
saveManifest()
writePackagedTables(content)
for (const name of readdirSync(MEDIA_FOLDER)) {
  if (!content.files.has(name.split('.')[0]!)) rmSync(join(MEDIA_FOLDER, name))
}
console.log(`${content.words.length} words, ${content.clips.length} clips`)

/** Makes what the table lacks, and takes out of it what is no longer wanted. */
async function bringUpToDate<Source, Made>(
  table: Record<string, Made>,
  wanted: ReadonlyMap<string, Source>,
  make: (source: Source) => Promise<Made>,
): Promise<void> {
  for (const key of Object.keys(table)) if (!wanted.has(key)) delete table[key]
  const due = [...wanted].filter(([key]) => !table[key] || again.some((part) => key.includes(part)))
  const queue = due.values()
  const work = async () => {
    for (const [key, source] of queue) {
      try {
        table[key] = await make(source)
      } catch (error) {
        console.error(`${key}: ${String(error)}`)
        process.exitCode = 1
      }
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
  saveManifest()
}

async function makeKana(letter: string): Promise<MediaFile> {
  const wav = await encodeWav((await speakKana(letter)).samples)
  return save(wav, join(ASSETS_FOLDER, kanaFile(letter)))
}

async function makeRecording({ text, reading, accent, line }: Utterance): Promise<MediaFile> {
  const speeches: Speech[] = line ? [] : [await speakWord({ surface: text, reading }, accent)]
  for (const chunks of line?.sentences ?? [])
    speeches.push(await speakSentence(chunks.flat(), 'male'))
  const { samples } = joined(speeches, { before: 0, between: 300, after: 0 })
  return saveByDigest(await encodeMp3(samples), 'mp3')
}

async function makeClip(script: Script): Promise<BuiltClip> {
  const film = await filmOf(script)
  const { width, height, frames, moras } = film
  const small = { width: width * POSTER_SCALE, height: height * POSTER_SCALE }
  const video = saveByDigest(await encodeMp4(film, film.samples), 'mp4')
  return {
    media: { ...video, durationMs: frames * FRAME_MS, width, height },
    poster: { ...saveByDigest(await encodePoster(film, small), 'jpg'), ...small },
    moras,
  }
}

function saveByDigest(bytes: Uint8Array, extension: string): MediaFile {
  return save(bytes, join(MEDIA_FOLDER, `${sha256(bytes)}.${extension}`))
}

function save(bytes: Uint8Array, path: string): MediaFile {
  if (!existsSync(dirname(path))) mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, bytes)
  return { digest: sha256(bytes), bytes: bytes.length }
}

/** One row a line and sorted, so that a change shows as its own lines. */
function saveManifest(): void {
  const tables = (Object.keys(manifest) as (keyof Manifest)[]).map((name) => {
    const rows = Object.entries(manifest[name]).map((row) =>
      row.map((cell) => JSON.stringify(cell)).join(': '),
    )
    return `"${name}": {\n${rows.sort().join(',\n')}\n}`
  })
  writeFileSync(MANIFEST_FILE, `{\n${tables.join(',\n')}\n}\n`)
}

function byKey<Source>(sources: readonly Source[], keyOf: (source: Source) => string) {
  return new Map(sources.map((source) => [keyOf(source), source]))
}
