/*
 * Makes speech from Japanese text, along with the time at which each mora is said. Sentences and
 * words go through readAloud, which compares what the synthesiser said with the known readings and
 * repeats until they agree. A given accent or single kana take a second step: the labels are
 * changed and spoken again by fromLabels. Both ways end in finished, which trims, evens the
 * loudness and fades, and joined can then string the results together.
 */
import { rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { toRomaji } from 'wanakana'
import type { BuiltClip } from '../../local-services/content/built.ts'
import { katakanaOf, morasOf } from '../../local-services/content/language/moras.ts'
import { soundOf } from '../../local-services/content/language/sound.ts'
import { held, labelsOf, labelText, moraTimes, withAccent } from './labels.ts'
import type { Label } from './labels.ts'
import { DICTIONARY, pipe, throughFile, TOOLS, VOICES } from './tools.ts'
import type { Voice } from './tools.ts'

export const SAMPLES_PER_MS = 48
/** How the encoder is told what `Speech.samples` are. */
export const RAW_SOUND = `-f s16le -ar ${SAMPLES_PER_MS * 1000} -ac 1`

/**
 * The moras are pairs of start and end in milliseconds, counted from the first sample.
 */
export type Speech = { samples: Int16Array; moras: BuiltClip['moras'] }
export type Spoken = { surface: string; reading: string }

const WAV_HEADER_BYTES = 44
const MARGIN_MS = { before: 50, after: 130 }
const LOUDNESS = 0.11 * 32_768
const PEAK = 0.85 * 32_768
/** Slower than life, for learners. The female voice would clip at its full gain. */
const SETTINGS = { sentence: '-r 0.9 -g -8', word: '-r 0.8 -g -8' }

export async function speakSentence(words: readonly Spoken[], voice: Voice): Promise<Speech> {
  const { wav, labels } = await readAloud(words, voice, SETTINGS.sentence)
  return finished(wav, labels)
}

/** In the male voice, whose pitch follows the accent more plainly. */
export async function speakWord(word: Spoken, accent: number | undefined): Promise<Speech> {
  // Even when the accent is given, this first reading is needed: it supplies checked labels for
  // withAccent to change.
  const { wav, labels } = await readAloud([word], 'male', SETTINGS.word)
  if (accent === undefined) return finished(wav, labels)
  return fromLabels(withAccent(labels, accent), SETTINGS.word)
}

export async function speakKana(kana: string): Promise<Speech> {
  const { labels } = await synthesise(katakanaOf(kana), 'male', SETTINGS.word)
  return fromLabels(held(labels), '-vp -g -8')
}

/**
 * The synthesiser misreads some kanji. Each word that it misreads is given to it in kana instead: in
 * hiragana, by which it may still know the word and its accent, or else in katakana.
 */
async function readAloud(words: readonly Spoken[], voice: Voice, settings: string) {
  const sounds = words.map(({ surface, reading }) => katakanaOf(soundOf(surface, reading)))
  // For each expected mora, the index of the word it belongs to, so a wrong mora can be traced to
  // its word.
  const owners = sounds.flatMap((sound, at) => morasOf(sound).map(() => at))
  const expected = heard(sounds.join(''))
  const texts = words.map(({ surface }) => surface)
  // Each failed round moves one word a step on, from its surface to its reading to its katakana
  // sound. With no step left for the suspects it throws, so the loop ends.
  for (;;) {
    // A question only rises at a question mark.
    const result = await synthesise(texts.join('').replace(/か。$/, 'か？'), voice, settings)
    const said = heard(result.pronunciation)
    // The extra undefined catches speech that goes on too long: with two moras expected and three
    // said, index 2 differs. No word owns that index, so the last word is blamed.
    const wrong = [...expected, undefined].findIndex((mora, at) => said[at] !== mora)
    if (wrong < 0 && moraTimes(result.labels).length === expected.length) return result
    const owner = owners[wrong] ?? words.length - 1
    // A reading that is too long shows only in the word after it.
    const culprit = [owner, owner - 1].find((at) => at >= 0 && texts[at] !== sounds[at])
    if (culprit === undefined) throw new Error(`${texts.join('')} is said ${result.pronunciation}`)
    const misread = /[一-鿿]/.test(texts[owner - 1] ?? '') && owners[wrong - 1] !== owner
    // If the first mora of a word without kanji is wrong and the word before it is still in kanji,
    // that earlier word is the likelier cause and is replaced first.
    const replaced = misread && !/[一-鿿]/.test(texts[owner]!) ? owner - 1 : culprit
    const { surface, reading } = words[replaced]!
    const untried = texts[replaced] === surface && reading !== surface
    texts[replaced] = untried ? reading : sounds[replaced]!
    console.log(`  said from kana: ${surface} in ${texts.join('')}`)
  }
}

/** Moras in Latin letters, with the spellings of one sound made alike. */
function heard(katakana: string): string[] {
  let vowel = ''
  return morasOf(katakana).map((mora) => {
    const latin = toRomaji(mora).replace('wo', 'o') || 'cl'
    // A long vowel is written as its vowel again, so トウ and トー both become `to`, `o` and compare
    // as equal.
    const long = mora === 'ー' || ['ou', 'ei'].includes(vowel + latin)
    if (long) return vowel
    vowel = latin.slice(-1)
    return latin
  })
}

async function synthesise(text: string, voice: Voice, settings: string) {
  let trace = ''
  const wav = await throughFile(async (sound) => {
    const options = `-x ${DICTIONARY} -m ${VOICES[voice]} ${settings} -ow ${sound}`
    trace = String(await throughFile((file) => pipe('open_jtalk', `${options} -ot ${file}`, text)))
  })
  // The part before the labels lists the words, with the pronunciation in the tenth field. Lines
  // with fewer fields add nothing.
  const tokens = trace.slice(0, trace.indexOf('[Output label]')).split('\n')
  const pronunciation = tokens.map((token) => token.split(',')[9] ?? '').join('')
  return { wav, pronunciation, labels: labelsOf(trace) }
}

async function fromLabels(labels: readonly Label[], settings: string): Promise<Speech> {
  let timed = ''
  const wav = await throughFile(async (sound) => {
    const durations = await throughFile(async (file) => {
      await writeFile(join(TOOLS, file), labelText(labels))
      await pipe(
        'hts_engine',
        `-m ${VOICES.male} ${settings} -ow ${sound} -od ${file}.out ${file}`,
        '',
      )
      // throughFile reads back the name that it lent, so the durations must replace the labels
      // under that name.
      await rename(join(TOOLS, `${file}.out`), join(TOOLS, file))
    })
    timed = String(durations)
  })
  return finished(wav, labelsOf(timed))
}

/** Without the silence around it, and as loud as every other. */
function finished(wav: Buffer, labels: readonly Label[]): Speech {
  const moras = moraTimes(labels)
  // Times are later counted from here. A first mora at 300 ms puts the cut at 250 and then starts
  // at 50. There must be at least one mora.
  const from = Math.max(0, moras[0]![0] - MARGIN_MS.before)
  const to = moras.at(-1)![1] + MARGIN_MS.after
  // Copied first, because `buffer` on a subarray is the whole memory behind it, header included.
  const all = new Int16Array(Uint8Array.from(wav.subarray(WAV_HEADER_BYTES)).buffer)
  const samples = all.slice(from * SAMPLES_PER_MS, to * SAMPLES_PER_MS)
  const spokenMs = moras.reduce((sum, [start, end]) => sum + end - start, 0)
  const energy = samples.reduce((sum, sample) => sum + sample * sample, 0)
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  // The average is taken over the spoken time, so that pauses don't count as quiet speech. The
  // smaller gain wins: an average of 1802 asks for 2, but a peak of 20,000 allows about 1.39.
  const gain = Math.min(LOUDNESS / Math.sqrt(energy / (spokenMs * SAMPLES_PER_MS)), PEAK / peak)
  const fade = 20 * SAMPLES_PER_MS
  return {
    samples: samples.map(
      (sample, at) => sample * gain * Math.min(1, at / fade, (samples.length - at) / fade),
    ),
    moras: moras.map(([start, end]) => [start - from, end - from]),
  }
}

/** One after the other, with these silences in milliseconds. */
export function joined(
  speeches: readonly Speech[],
  pauses: { before: number; between: number; after: number },
): Speech {
  // Rounded up to whole milliseconds, so that clips don't overlap and the start times match the
  // samples exactly.
  const lengthMs = ({ samples }: Speech) => Math.ceil(samples.length / SAMPLES_PER_MS)
  // The first speech adds `between` as well, so it is taken off here. With pauses of 100, 300 and
  // 200, clips of 500 and 400 ms start at 100 and 900, and the whole lasts 1500.
  let now = pauses.before - pauses.between
  const placed = speeches.map((speech) => {
    const start = now + pauses.between
    now = start + lengthMs(speech)
    return { ...speech, start }
  })
  const samples = new Int16Array((now + pauses.after) * SAMPLES_PER_MS)
  for (const each of placed) samples.set(each.samples, each.start * SAMPLES_PER_MS)
  const moras = placed.flatMap(({ moras, start }) =>
    moras.map(([from, to]): [number, number] => [from + start, to + start]),
  )
  return { samples, moras }
}
