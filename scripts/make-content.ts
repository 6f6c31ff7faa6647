// Makes the media of the sample content: `node scripts/run.mjs make-content`.
// Only what is new or changed in the sources is made. After a change to how things are drawn or
// spoken, name what to make again by a part of its key: `make-content kitchen`.
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { allSimplifiedTexts } from '../local-services/content/allSimplifiedTexts.ts'
import {
  ASSETS_FOLDER,
  getManifest,
  kanaFile,
  MANIFEST_FILE,
  MEDIA_FOLDER,
  recordingKey,
} from '../local-services/content/built.ts'
import type { BuiltClip, Manifest } from '../local-services/content/built.ts'
import { clipSources, scriptKey } from '../local-services/content/clipSources.ts'
import type { Script } from '../local-services/content/clipSources.ts'
import type { MediaFile } from '../local-services/content/Content.ts'
import { loadContent } from '../local-services/content/loadContent.ts'
import {
  MONTAGE_FILES,
  montageSources,
  takeFiles,
  takeKey,
  takeSources,
} from '../local-services/content/takeSources.ts'
import type { TakeSource } from '../local-services/content/takeSources.ts'
import { utterances } from '../local-services/content/utterances.ts'
import type { Utterance } from '../local-services/content/utterances.ts'
import { sha256 } from '../local-services/http/call.ts'
import { encodeMp3, encodeMp4, encodePoster, encodeWav, FRAME_MS } from './content/encode.ts'
import type { Film } from './content/encode.ts'
import { filmOf } from './content/film.ts'
import { KANA, writePackagedTables, writePackagedTakes } from './content/packagedTables.ts'
import { joined, speakKana, speakSentence, speakWord } from './content/speech.ts'
import type { Speech } from './content/speech.ts'
import { toTraditional } from './content/toTraditional.ts'

const AT_ONCE = 4
const POSTER_SCALE = 0.6
const MONTAGE_SHOT_FRAMES = 40

const again = process.argv.slice(2)
const manifest = getManifest()

await bringUpToDate(manifest.kana, byKey(KANA, String), makeKana)
await bringUpToDate(manifest.recordings, byKey(utterances(), recordingKey), makeRecording)
await bringUpToDate(manifest.clips, byKey(clipSources(), scriptKey), makeClip)
const takes = new Map([
  ...takeSources().map((take) => [takeKey(take), () => makeTake(take)] as const),
  [montageSources().map(takeKey).join(' + '), makeMontage],
])
await bringUpToDate(manifest.takes, takes, (make) => make())
if (process.exitCode) process.exit()

const content = loadContent()
manifest.traditional = Object.fromEntries(
  allSimplifiedTexts().map((text) => [text, toTraditional(text)]),
)
saveManifest()
writePackagedTables(content)
writePackagedTakes()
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

async function makeTake(take: TakeSource): Promise<MediaFile> {
  const film = await filmOf(take, { asTake: true })
  return savePackaged(takeFiles(take.id), film, film.samples)
}

async function makeMontage(): Promise<MediaFile> {
  const films = await Promise.all(montageSources().map((take) => filmOf(take, { asTake: true })))
  const pixels = (frame: number) =>
    films[Math.floor(frame / MONTAGE_SHOT_FRAMES)]!.pixels(frame % MONTAGE_SHOT_FRAMES)
  return savePackaged(MONTAGE_FILES, {
    ...films[0]!,
    frames: films.length * MONTAGE_SHOT_FRAMES,
    pixels,
  })
}

async function savePackaged(files: typeof MONTAGE_FILES, film: Film, samples?: Int16Array) {
  save(await encodePoster(film, film), join(ASSETS_FOLDER, files.poster))
  return save(await encodeMp4(film, samples), join(ASSETS_FOLDER, files.video))
}

function saveByDigest(bytes: Uint8Array, extension: string): MediaFile {
  return save(bytes, join(MEDIA_FOLDER, `${sha256(bytes)}.${extension}`))
}

function save(bytes: Uint8Array, path: string): MediaFile {
  mkdirSync(dirname(path), { recursive: true })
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
