import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { cardBlocks } from '@/course/model/cardContent'
import { validateEntries } from '@/dictionary/store/dictionaryEntry'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import { packagedKana } from '@/media/speech/packagedKana.generated'
import { packagedRecording } from '@/media/speech/packagedSpeech'
import { packagedSpeechTable } from '@/media/speech/packagedSpeechTable.generated'
import { japaneseSubtitleChunks } from '@/playback/subtitles/japaneseSubtitleChunks'
import { sha256 } from '../http/call.ts'
import { allSimplifiedTexts } from './allSimplifiedTexts.ts'
import { ASSETS_FOLDER, getManifest, MEDIA_FOLDER, recordingKey } from './built.ts'
import { clipMaterial } from './clipMaterial.ts'
import { LANGUAGES } from './Content.ts'
import { buildCourse } from './course/buildCourse.ts'
import { courseLibrary } from './course/courseLibrary.ts'
import { dictionaryEntry } from './dictionaryEntry.ts'
import { morasOf } from './language/moras.ts'
import { loadContent } from './loadContent.ts'
import { takeFiles, takeKey, takeSources } from './takeSources.ts'
import { utterances } from './utterances.ts'

const { books, words, clips, kana, files } = loadContent()
const taught = words.filter(({ level }) => level)
const digestOf = (path: string) => sha256(readFileSync(path))

describe('what was made (run make-content when this fails)', () => {
  const manifest = getManifest()

  it('is what the sources ask for', () => {
    expect(Object.keys(manifest.recordings).sort()).toEqual(utterances().map(recordingKey).sort())
    expect(allSimplifiedTexts().filter((text) => !manifest.traditional[text])).toEqual([])
    for (const take of takeSources()) {
      const video = join(ASSETS_FOLDER, takeFiles(take.id).video)
      expect(manifest.takes[takeKey(take)]?.digest, take.id).toBe(digestOf(video))
    }
  })

  it('lies in files that have their digests, with none left over', () => {
    const served = [...files.values()]
    expect(served.filter(({ path, digest }) => digestOf(path) !== digest)).toEqual([])
    const names = new Set(served.map(({ path }) => basename(path)))
    expect(readdirSync(MEDIA_FOLDER).filter((name) => !names.has(name))).toEqual([])
  })

  it('is what the application packages', () => {
    expect(kana).toMatchObject(
      Object.fromEntries(
        Object.entries(packagedKana).map(([key, { digest }]) => [key, { digest }]),
      ),
    )
    for (const { word: text, reading, recording } of taught.filter(({ level }) => level === 'N5')) {
      expect(packagedRecording(packagedSpeechTable, { text, reading })?.digest).toBe(
        recording.digest,
      )
    }
  })

  it('gives two kana the same sound only where Japanese does', () => {
    const bySound = Map.groupBy(Object.keys(kana).sort(), (key) => kana[key]!.digest)
    const alike = [...bySound.values()].filter((keys) => keys.length > 1)
    expect(alike.map((keys) => keys.join(''))).toEqual(['じぢ', 'ずづ'])
  })
})

describe('the words', () => {
  it('fill every book, each with three clips at least', () => {
    expect(books.filter(({ wordIds }) => wordIds.length === 0)).toEqual([])
    expect(taught.filter(({ clipIds }) => clipIds.length < 3).map(({ word }) => word)).toEqual([])
  })

  it('have their accent on one of their moras', () => {
    expect(taught.filter(({ accent }) => accent === undefined)).toEqual([])
    expect(words.filter(({ accent = 0, reading }) => accent > morasOf(reading).length)).toEqual([])
  })

  it.each(LANGUAGES)('are entries that the application accepts, in %s', (language) => {
    expect(() =>
      validateEntries(words.map((word) => dictionaryEntry(word, language))),
    ).not.toThrow()
  })
})

describe('the clips', () => {
  it('each say another line', () => {
    expect(new Set(clips.map(({ id }) => id)).size).toBe(clips.length)
  })

  it.each([
    { line: 'おはよう。よく寝た？', word: 'よく', meaning: 'well' },
    { line: 'やっぱり、これにします。', word: 'に', meaning: /decided on/ },
    { line: '久しぶりに海へ行きました。', word: '久しぶり', meaning: /after a long time/ },
  ])('explain $word as it is meant in $line', ({ line, word, meaning }) => {
    const said = clips.find(({ text }) => text === line)!.sentences.flat(2)
    expect(said.find(({ surface }) => surface === word)!.explanation!.en).toMatch(meaning)
  })

  it.each(LANGUAGES)('give subtitles in which every word can be looked up, in %s', (language) => {
    for (const clip of clips) {
      const material = projectClipMaterial(clip.id, clipMaterial(clip, language), '', new Set())
      const said = japaneseSubtitleChunks(material!.transcript)!
        .flatMap((chunk) => chunk.words.flatMap(({ tokens }) => tokens))
        .filter(({ pos }) => pos !== '記号')
      const times = said.flatMap(({ timing }) => [timing!.startMs, timing!.endMs])

      expect(
        said.filter(({ selection }) => selection.learningWords.length !== 1),
        clip.text,
      ).toEqual([])
      expect(times, clip.text).toEqual([...times].sort((a, b) => a - b))
      expect(times.at(-1), clip.text).toBeLessThan(clip.media.durationMs)
    }
  })
})

it.each(LANGUAGES)('a rule for “other verbs” follows one for a kind of verb, in %s', (language) => {
  const rules = buildCourse(language, courseLibrary)
    .lessons.flatMap(({ cards }) => cards.flatMap(cardBlocks))
    .flatMap((block) => (block.kind === 'text' ? block.text : []))
    .filter((text) => /other(s| verbs) change|其他动词|其他動詞/i.test(text))
  expect(rules).not.toEqual([])
  expect(rules.filter((text) => !/Verbs like|这类动词|這類動詞/.test(text))).toEqual([])
})
