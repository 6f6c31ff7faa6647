/*
 * Builds the whole content once and keeps it in memory. Clip sources and the lexicon are matched
 * with the built media through keys into the manifest, then linked to each other: clips list the
 * ids of their words, and words list the ids of their clips. Clips have to be ready first, since
 * both the clip lists of the words and the order in which books teach them are worked out from the
 * clips' word ids.
 */
import { join } from 'node:path'
import { booksOf } from './books.ts'
import { ASSETS_FOLDER, MEDIA_FOLDER, built, getManifest, kanaFile, recordingKey } from './built.ts'
import { clipSources, scriptKey } from './clipSources.ts'
import type { ClipSource } from './clipSources.ts'
import { LEVELS } from './Content.ts'
import type {
  Content,
  ContentClip,
  ContentWord,
  MediaFile,
  Recording,
  ServedFile,
} from './Content.ts'
import { contentId } from './contentId.ts'
import { getLexicon } from './language/lexicon.ts'
import type { Lexeme } from './language/lexicon.ts'
import { timedSentences } from './timedSentences.ts'

const VOICE = 'nitech-jp-atr503-m001'

/**
 * Shared by all callers, who get the same object. A read that throws leaves it undefined, so the
 * next call tries again.
 */
let content: Content | undefined

/** The sources, joined with the media that were made from them. Read once. */
export const loadContent = (): Content => (content ??= readContent())

function readContent(): Content {
  const sources = clipSources()
  const clips = sources.map((source) => clipOf(source, sources))
  const easiestFirst = sortedByDifficulty(clips)
  // Filtering the sorted clips keeps their order, so each word's `clipIds` run from the easiest
  // clip to the hardest. `picture` is taken out here because only `clipOf` needs it.
  const words = getLexicon().map(({ picture: _picture, ...word }) => ({
    ...word,
    clipIds: easiestFirst.filter(({ wordIds }) => wordIds.includes(word.id)).map(({ id }) => id),
    recording: recordingOf(recordingKey({ ...word, text: word.word })),
  }))
  // Taken from the manifest rather than from the words, so that recordings of whole lines are
  // served too.
  const recordings = Object.keys(getManifest().recordings).map(recordingOf)
  const { kana } = getManifest()
  const files = [
    ...clips.map(({ media }) => served(media, 'video/mp4', 'mp4')),
    ...clips.map(({ poster }) => served(poster, 'image/jpeg', 'jpg')),
    ...recordings.map((recording) => served(recording, 'audio/mpeg', 'mp3')),
    ...Object.entries(kana).map(([key, file]) => ({
      ...file,
      type: 'audio/wav',
      path: join(ASSETS_FOLDER, kanaFile(key)),
    })),
  ]
  return {
    books: booksOf(inTeachingOrder(words, clips)),
    words,
    clips,
    recordings,
    kana,
    files: new Map(files.map((file) => [file.digest, file])),
  }
}

/**
 * `source` has to be an element of `all` itself: the episode is its place among the sources with
 * the same English title, found by identity. The third of a series gets episode 3, while a copy
 * would get 0.
 */
function clipOf(source: ClipSource, all: readonly ClipSource[]): ContentClip {
  const { line, translation, titles, scene } = source
  // Words without a lexeme drop out, and one that is repeated in the line counts once, at its
  // first place.
  const lexemes = [...new Set(line.sentences.flat(2).flatMap(({ lexeme }) => lexeme ?? []))]
  // Only whole pieces between spaces and colons match, with the same case: "cat: sleeps" gives
  // "cat", "" and "sleeps". A lexeme without a `picture` is looked for by its word alone.
  const directions = scene.split(/[ :]/)
  const isDrawn = ({ word, picture = word }: Lexeme) =>
    directions.includes(word) || directions.includes(picture)
  const { media, poster, moras } = built(getManifest().clips, scriptKey(source))
  const series = all.filter((other) => other.titles.en === titles.en)
  return {
    id: contentId('clip', line.text),
    subtitleId: contentId('subtitle', line.text),
    text: line.text,
    reading: line.reading,
    translation,
    sentences: timedSentences(line, moras),
    wordIds: lexemes.map(({ id }) => id),
    drawnWordIds: lexemes.filter(isDrawn).map(({ id }) => id),
    media,
    poster,
    recording: recordingOf(recordingKey(line)),
    source: { titles, season: 1, episode: series.indexOf(source) + 1 },
  }
}

function recordingOf(key: string): Recording {
  // Takes apart a key of the form `text|reading`, so neither half may contain a bar.
  const [text = '', reading = ''] = key.split('|')
  return {
    ...built(getManifest().recordings, key),
    text,
    reading,
    voice: VOICE,
  }
}

/** A line is as hard as it is long, and each word of a higher book weighs like several easy ones. */
function sortedByDifficulty(clips: readonly ContentClip[]): ContentClip[] {
  // The first level weighs 1, the second 4, the third 7, and a word without a level 1.5. A clip
  // with two words of the first level and one of the second comes to 1 + 1 + 4 = 6.
  const weights = new Map(
    getLexicon().map(({ id, level }) => [id, level ? 1 + 3 * LEVELS.indexOf(level) : 1.5]),
  )
  const difficulty = ({ wordIds }: ContentClip) =>
    wordIds.reduce((sum, id) => sum + weights.get(id)!, 0)
  // Sorts a copy, because the caller still needs the clips in source order. Equally hard clips
  // stay in that order.
  return [...clips].sort((a, b) => difficulty(a) - difficulty(b))
}

/** The sources begin with the simplest series. A word's turn comes with its third clip there. */
function inTeachingOrder(words: readonly ContentWord[], clips: readonly ContentClip[]) {
  const places = new Map(clips.map(({ id }, place) => [id, place]))
  // A word in the clips at places 9, 2 and 5 gets turn 9. With fewer than three clips it gets
  // `clips.length`, which is behind every place, so such words come last, in the order they had.
  const turn = ({ clipIds }: ContentWord) =>
    clipIds.map((id) => places.get(id)!).sort((a, b) => a - b)[2] ?? clips.length
  // Worked out once for each word, not again in every comparison of the sort.
  const turns = new Map(words.map((word) => [word, turn(word)]))
  return [...words].sort((a, b) => turns.get(a)! - turns.get(b)!)
}

const served = ({ digest, bytes }: MediaFile, type: string, extension: string): ServedFile => ({
  digest,
  bytes,
  type,
  path: join(MEDIA_FOLDER, `${digest}.${extension}`),
})
