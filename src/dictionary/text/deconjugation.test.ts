/*
 * Checks the search for dictionary forms in two ways. The shared deconjugator with the full rules
 * is tried on real inflections, for the way found, the order, the count and the absence of
 * repeats. Deconjugators built from a single made-up rule then reach the limits on steps, states
 * and growth, where the results can be counted by hand. The last test looks at the rule table
 * itself.
 */
import { expect, it } from 'vitest'
import { createDeconjugator, deconjugateDictionaryQuery } from './deconjugation'
import { DECONJUGATION_RULES, type DeconjugationRule } from './deconjugationRules'

/**
 * Gives each way from the inflected text to this word as one string, with the class in front. For
 * 食べた and 食べる there are three, under v1, v1-s and v5aru.
 */
const waysTo = (word: string, inflected: string) =>
  deconjugateDictionaryQuery(inflected)
    .forms.filter(({ key }) => key === word)
    .map(({ tag, steps }) => `${tag}: ${steps.join(', ')}`)

/**
 * Steps are listed from the outside in, so the te form stands before the stem it is built on.
 */
const TE = '(te form), (unstressed infinitive)'

it.each([
  // One verb of each class before ない, ます, the dictionary form's own ending, ば, the volitional and た.
  ['書かない', '書く', "v5k: negative, (mizenkei), ('a' stem)"],
  ['話します', '話す', 'v5s: polite, (infinitive)'],
  ['待てば', '待つ', 'v5t: provisional conditional, (izenkei)'],
  ['買わない', '買う', "v5u: negative, (mizenkei), ('a' stem)"],
  ['作ろう', '作る', 'v5r: volitional'],
  ['泳いだ', '泳ぐ', 'v5g: past, (unstressed infinitive)'],
  ['遊んで', '遊ぶ', `v5b: ${TE}`],
  ['死ね', '死ぬ', 'v5n: imperative'],
  ['読んだら', '読む', 'v5m: conditional, (unstressed infinitive)'],
  ['食べろ', '食べる', 'v1: imperative'],
  ['行った', '行く', 'v5k-s: past, (unstressed infinitive)'],
  ['問うて', '問う', `v5u-s: ${TE}`],
  ['ない', 'ある', 'v5r-i: negative'],
  ['ございます', 'ござる', 'v4r: polite, (infinitive)'],
  ['ください', 'くださる', 'v5aru: imperative'],
  ['こない', 'くる', 'vk: negative, (mizenkei)'],
  ['来られる', '来る', 'vk: passive/potential'],
  ['勉強しよう', '勉強する', 'vs-i: volitional'],
  ['せず', 'する', 'vs-i: adverbial negative'],
  ['愛せる', '愛する', 'vs-s: potential, (izenkei)'],
  ['信じた', '信ずる', 'vz: past, (unstressed infinitive)'],
  ['高くなかった', '高い', 'adj-i: past, (ka stem), negative, (adverbial stem)'],
  ['よかった', 'いい', 'adj-i: past'],
  ['楽しそう', '楽しい', 'adj-i: seemingness, (stem)'],
  // Helping verbs, one behind the other.
  ['食べている', '食べる', `v1: teiru, ${TE}`],
  ['食べてた', '食べる', `v1: past, (unstressed infinitive), teru (teiru), ${TE}`],
  ['見せてくれ', '見せる', `v1: (infinitive), do for me, ${TE}`],
  [
    '行かないでください',
    '行く',
    "v5k: polite request, (te form), negative, (mizenkei), ('a' stem)",
  ],
  ['食べさせられる', '食べる', 'v1: passive/potential, causative'],
  ['聞かせていただく', '聞く', `v5k: have someone do (humble), ${TE}, causative, ('a' stem)`],
  ['来てほしかった', '来る', `vk: past, (ka stem), want, ${TE}`],
  ['話さす', '話す', 'v5s: short causative'],
  // As people speak.
  [
    '言っちゃった',
    '言う',
    `v5u: past, (unstressed infinitive), contracted, finish/completely/end up, ${TE}`,
  ],
  ['読んどく', '読む', `v5m: toku (for now), ${TE}`],
  ['分かんない', '分かる', "v5r: slang negative, negative, (mizenkei), ('a' stem)"],
  ['食べん', '食べる', 'v1: slurred negative, (mizenkei)'],
  [
    '行かなきゃ',
    '行く',
    "v5k: contracted, provisional conditional, (ke stem), negative, (mizenkei), ('a' stem)",
  ],
  ['行きゃ', '行く', 'v5k: contracted conditional (-reba), provisional conditional, (izenkei)'],
  ['すげえ', 'すごい', 'adj-i: slang (ee/ii)'],
  ['さみぃ', 'さむい', 'adj-i: slang (ee/ii)'],
  ['行かんで', '行く', "v5k: without doing so, ('a' stem)"],
  ['せねば', 'する', 'vs-i: negative conditional'],
  ['食べるまい', '食べる', 'v1: negative volition/conjecture'],
  ['読むまい', '読む', 'v5m: negative volition/conjecture'],
])('%s comes from %s, %s', (inflected, word, way) => {
  // Only asks that this way be among those found, since the same word can also be reached under
  // other classes.
  expect(waysTo(word, inflected)).toContain(way)
})

it('lists every possible form in the order in which it is found', () => {
  // Nothing is looked up in a dictionary here, so forms such as 食べたる are listed as well. The
  // search goes breadth first, and tries shorter suffixes before longer ones: 食ぶ, which takes the
  // most steps, comes last.
  const { forms } = deconjugateDictionaryQuery('食べた')
  expect(forms.map(({ key, tag, steps }) => [key, tag, steps.join(', ')])).toEqual([
    ['食べたる', 'v1', '(infinitive)'],
    ['食べたる', 'v1-s', '(infinitive)'],
    ['食べたい', 'adj-i', '(stem)'],
    ['食べる', 'v1', 'past, (unstressed infinitive)'],
    ['食べる', 'v1-s', 'past, (unstressed infinitive)'],
    ['食べる', 'v5aru', 'past, (unstressed infinitive)'],
    ['食ぶ', 'v5b', 'past, (unstressed infinitive), potential, (izenkei)'],
  ])
  expect(deconjugateDictionaryQuery('行かない').forms).toHaveLength(11)
})

it('knows a pair of text and class once, and never answers with the text itself', () => {
  const text = '食べられていなかった'
  // The class belongs to the pair, so one text may appear several times as long as its tags
  // differ.
  const { forms } = deconjugateDictionaryQuery(text)
  expect(new Set(forms.map(({ key, tag }) => `${key} ${tag}`)).size).toBe(forms.length)
  expect(forms.map(({ key }) => key)).not.toContain(text)
})

// 38 and 3 characters make 41, which is refused before any rule is tried. 37 and 3 make 40, and
// give the same seven forms as 食べた alone.
it.each([
  ['no text', '', 0],
  ['Latin letters', 'taberu', 0],
  ['41 characters', `${'あ'.repeat(38)}食べた`, 0],
  ['40 characters', `${'あ'.repeat(37)}食べた`, 7],
])('finds for %s', (_what, text, count) => {
  expect(deconjugateDictionaryQuery(text).forms).toHaveLength(count)
})

it('stops after 8 steps and after 512 states', () => {
  const rule = (con_end: string, dec_end: string | string[]): DeconjugationRule => ({
    type: 'stdrule',
    con_end,
    dec_end,
    dec_tag: 'v1',
    con_tag: 'v1',
    detail: 'step',
  })
  // Each step takes one た away. After eight steps 4 of the 12 are left, and that state is not
  // followed further.
  const eight = createDeconjugator([rule('た', '')])('食' + 'た'.repeat(12)).forms
  expect(eight.at(-1)).toEqual({ key: '食たたたた', tag: 'v1', steps: Array(8).fill('step') })

  const letters = Array.from({ length: 30 }, (_, index) => String.fromCodePoint(0x4e00 + index))
  // The text itself is the first state, which leaves room for 511 others: 30 after one step and
  // 481 after two. The search ends in the middle of the second round, hence two steps for the last
  // form.
  const many = createDeconjugator([rule('', letters)])('食').forms
  expect(many).toHaveLength(511)
  expect(many.at(-1)!.steps).toHaveLength(2)
})

it('leaves out what has become 11 characters longer', () => {
  const longer: DeconjugationRule = {
    type: 'stdrule',
    con_end: '',
    dec_end: 'ああああああ',
    dec_tag: 'v1',
    con_tag: 'v1',
    detail: 'longer',
  }
  // From 1 character the rule leads to 7 and then to 13. The form of 13 is still listed, but is
  // too long to be followed, so none of 19 appears.
  const { forms } = createDeconjugator([longer])('食')
  expect(forms.map(({ key }) => key.length)).toEqual([7, 13])
})

it('names 160 steps, none of which repeats an ending', () => {
  const { rules } = DECONJUGATION_RULES
  expect(rules).toHaveLength(160)
  for (const { dec_end, con_end, dec_tag, detail } of rules) {
    // A rule may hold one text or a list in these fields. Wrapping and flattening turns both into
    // a list.
    const [endings, suffixes, tags] = [dec_end, con_end, dec_tag].map((each) => [each].flat())
    const changes = endings!.map((ending, index) => `${tags![index]} ${ending} ${suffixes![index]}`)
    // The detail stands beside the count only so that a failure shows which rule repeats itself.
    expect([detail, new Set(changes).size]).toEqual([detail, changes.length])
  }
})
