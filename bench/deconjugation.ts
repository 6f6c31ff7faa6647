/*
 * Times deconjugation of subtitle-style verb forms against plain normalization of the same
 * strings, so the ratio shows what the lookup adds.
 */
import { deconjugateDictionaryQuery } from '@/dictionary/text/deconjugation'
import { normalizeDictionaryText } from '@/dictionary/text/dictionaryText'
import { type BenchRow, compare } from './compare.ts'

/**
 * These stems all take た or て. One like 飲ん, which takes だ, would not fit the endings below.
 */
const VERBS =
  '食べ 見 寝 起き 出 言っ 行っ 待っ 買っ 作っ 話し 探し 書い 聞い 歩い 立っ 帰っ 知っ 来 勉強し'
/**
 * The space closing each quoted piece keeps its last ending apart from the next piece's first.
 */
const ENDINGS =
  'た て たら たり ている てる てた てない ていた ています てください てくれた てしまった ちゃった ちゃう てみる ' +
  'ておく とく てもいい ては てきた ていく てあげる てもらう ていなかった てほしい てくる てよかった てたの てるよ てて ' +
  'ちゃって てみて てみたい てみよう てしまう てくれない てくれる てくれ てたら てれば てても てました てません ' +
  'ておいた ときます といて てこい てきて てあります'

/** Must stay below 50 ms. Bare is what every search does with its text: making it comparable. */
export default async function deconjugation(): Promise<BenchRow[]> {
  // 20 stems times 50 endings make 1000 words.
  const words = VERBS.split(' ').flatMap((verb) => ENDINGS.split(' ').map((end) => verb + end))
  const times = await compare(
    () => words.forEach((word) => deconjugateDictionaryQuery(word)),
    () => words.forEach((word) => normalizeDictionaryText(word)),
  )
  return [{ name: `${words.length} subtitle words deconjugated`, unit: 'ms', ...times }]
}
