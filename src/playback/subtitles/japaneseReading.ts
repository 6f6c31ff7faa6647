import { toHiragana, toRomaji } from 'wanakana'
import { inPieces } from '../../lib/inPieces.ts'

export function japaneseReadingHiragana(text: string): string {
  // The converter drops a long-vowel mark that follows a small "ヮ".
  return inPieces(text.replaceAll('ヮー', 'わあ'), (piece) =>
    toHiragana(piece, { passRomaji: true }),
  )
}

/** What isn't said as it is written. */
const PARTICLES = new Map([
  ['は', 'wa'],
  ['へ', 'e'],
  ['を', 'o'],
])
/** What stands before a は that is said "wa", in hiragana from the start of the reading. */
const BEFORE_WA = [
  'こんにち',
  'こんばん',
  'ときに',
  'わけに',
  'と(?=はい[えう])',
  '.*(?:で(?=はありま|はな[いくか]|は$)|て(?=はいけ|はなら)|に(?=は$))',
  '(?:また|さらに|じつ|じっさい|それで|さて|ついて|ひいて|あるい|もしく|よう|と)(?=は$)',
]
const SAID_WA = new RegExp(`^(${BEFORE_WA.join('|')})は`)
/** Sounds of foreign words, which the converter spells out kana by kana. */
const FOREIGN = Object.fromEntries(
  'てぃti でぃdi とぅtu どぅdu でゅdyu ふぁfa ふぃfi ふぇfe ふぉfo うぃwi うぇwe うぉwo つぁtsa ゔぁva ゔぃvi ゔぇve ゔぉvo'
    .split(' ')
    .map((pair) => [pair.slice(0, 2), pair.slice(2)]),
)

/** How a word sounds in Latin letters. Punctuation doesn't sound. */
export function japaneseReadingRomaji(
  surface: string,
  reading?: string | null,
  partOfSpeech?: string,
): string | undefined {
  if (!surface.trim() || partOfSpeech?.includes('記号')) return undefined
  const particle = partOfSpeech === '助詞' && PARTICLES.get(surface)
  if (particle) return particle
  if (!reading?.trim()) return undefined
  const beforeWa = surface.includes('は') && SAID_WA.exec(japaneseReadingHiragana(reading))?.[1]
  const said = beforeWa ? `${beforeWa}わ${reading.slice(beforeWa.length + 1)}` : reading
  return inPieces(said, (piece) => toRomaji(piece, { customRomajiMapping: FOREIGN }))
}
