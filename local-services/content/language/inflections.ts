import type { Translated } from '../Content.ts'
import { translated } from '../traditional.ts'
import type { Lexeme } from './lexicon.ts'

export type Inflection = {
  /** Such as "ました". The same for every verb, whatever sound changes do to it. */
  name: string
  /** What the ending adds to the meaning. */
  note: Translated
  stem: { text: string; reading: string }
  ending: string
}

type Inflecting = Pick<Lexeme, 'word' | 'reading' | 'partOfSpeech'>
type Base = 'negative' | 'polite' | 'te' | 'conditional' | 'volitional' | 'potential' | 'passive'

const form = (base: Base, name: string, en: string, chinese: string) => ({
  base,
  name,
  note: translated(en, chinese),
})

const VERB_FORMS = [
  form('polite', 'ます', 'polite', '礼貌形'),
  form('polite', 'ません', 'polite negative', '礼貌否定'),
  form('polite', 'ました', 'polite past', '礼貌过去'),
  form('polite', 'ませんでした', 'polite past negative', '礼貌过去否定'),
  form('polite', 'ましょう', '“let’s …”', '“……吧”'),
  form('polite', 'たい', '“want to …”', '“想……”'),
  form('polite', 'たくない', '“don’t want to …”', '“不想……”'),
  form('polite', 'ながら', '“while …”', '“一边……”'),
  form('polite', 'すぎました', '“too much”, polite past', '“过度”，礼貌过去'),
  form('polite', '', 'stem', '连用形'),
  form('te', 'て', 'te-form', '「て」形'),
  form('te', 'た', 'past', '过去形'),
  form('te', 'たら', '“if, when …”', '“如果……、……之后”'),
  form('te', 'ても', '“even if …”', '“即使……也”'),
  form('te', 'ている', 'ongoing', '进行或状态'),
  form('te', 'ていた', '“was …ing”', '过去的进行或状态'),
  form('te', 'ています', 'ongoing, polite', '进行或状态，礼貌形'),
  form('te', 'ていません', '“is not …, has not yet …”', '“没在……、还没……”'),
  form('te', 'てしまいました', 'done, to one’s regret', '表示完了或遗憾'),
  form('te', 'てみます', '“try …”, polite', '“试着……”，礼貌形'),
  form('negative', 'ない', 'negative', '否定形'),
  form('negative', 'なかった', 'past negative', '过去否定'),
  form('negative', 'ないで', '“don’t …, without …”', '“不要……、不……而……”'),
  form('negative', 'なければなりません', '“must …”', '“必须……”'),
  form('conditional', 'ば', '“if …”', '“如果……”'),
  form('volitional', 'う', '“let’s …, I shall …”', '意志形'),
  form('potential', 'る', '“can …”', '可能形'),
  form('potential', 'ない', '“can’t …”', '可能形否定'),
  form('potential', 'ます', '“can …”, polite', '可能形，礼貌形'),
  form('potential', 'ません', '“can’t …”, polite', '可能形，礼貌否定'),
  form('passive', 'ました', 'passive, polite past', '被动，礼貌过去'),
]

const ADJECTIVE_FORMS = [
  { name: 'くない', note: translated('negative', '否定形') },
  { name: 'かった', note: translated('past', '过去形') },
  { name: 'くなかった', note: translated('past negative', '过去否定') },
  { name: 'くて', note: translated('te-form', '「て」形') },
  { name: 'くても', note: translated('“even if …”', '“即使……也”') },
  { name: 'く', note: translated('adverb form', '连用形') },
  { name: 'ければ', note: translated('“if …”', '“如果……”') },
]

/** By a godan verb's last kana: the kana of its row in あ, い, え and お, and what stands before て. */
const ROWS: Record<string, string> = {
  う: 'わいえおっ',
  く: 'かきけこい',
  ぐ: 'がぎげごい',
  す: 'さしせそし',
  つ: 'たちてとっ',
  ぬ: 'なにねのん',
  ぶ: 'ばびべぼん',
  む: 'まみめもん',
  る: 'らりれろっ',
}

/** The forms that our lines use. A word that doesn't inflect has none. */
export function inflectionsOf(word: Inflecting): Inflection[] {
  if (word.partOfSpeech === 'i-adjective') {
    // いい borrows all its forms from よい.
    const stem = word.word === 'いい' ? { text: 'よ', reading: 'よ' } : withLast(word, '')
    return ADJECTIVE_FORMS.map((each) => ({ ...each, stem, ending: each.name }))
  }
  const stems = stemsOf(word)
  if (!stems) return []
  const voiced = word.partOfSpeech === 'godan' && /[ぐぬぶむ]$/.test(word.reading)
  return VERB_FORMS.flatMap(({ base, name, note }) => {
    const stem = stems[base]
    if (!stem) return []
    const ending = base === 'te' && voiced ? name.replace(/^て/, 'で').replace(/^た/, 'だ') : name
    const prefix = base === 'potential' || base === 'passive' ? `${base}:` : ''
    // The small っ goes with the consonant that it doubles, or Latin letters would lose it.
    if (!stem.text.endsWith('っ')) return [{ name: prefix + name, note, stem, ending }]
    return [{ name, note, stem: withLast(word, ''), ending: `っ${ending}` }]
  })
}

function stemsOf(verb: Inflecting): Partial<Record<Base, Inflection['stem']>> | undefined {
  const stem = (last: string) => withLast(verb, last)
  const kana = (text: string) => ({ text, reading: text })
  if (verb.partOfSpeech === 'ichidan') {
    const [plain, able] = [stem(''), stem('られ')]
    const moods = { conditional: stem('れ'), volitional: stem('よ') }
    return { negative: plain, polite: plain, te: plain, potential: able, passive: able, ...moods }
  }
  if (verb.partOfSpeech === 'godan') {
    const [a = '', i = '', e = '', o = '', te = ''] = ROWS[verb.reading.slice(-1)] ?? ''
    const regular = { polite: stem(i), te: stem(verb.word === '行く' ? 'っ' : te) }
    // Its negative is ない, an ending without a stem.
    if (verb.word === 'ある') return { ...regular, conditional: stem(e), negative: kana('') }
    const moods = { conditional: stem(e), volitional: stem(o), potential: stem(e) }
    return { ...regular, ...moods, negative: stem(a), passive: stem(`${a}れ`) }
  }
  if (verb.word === 'する') {
    const moods = { conditional: kana('すれ'), volitional: kana('しよ'), passive: kana('され') }
    return { negative: kana('し'), polite: kana('し'), te: kana('し'), ...moods }
  }
  if (verb.word === '来る') {
    const ki = { text: '来', reading: 'き' }
    const moods = { conditional: stem('れ'), volitional: { text: '来よ', reading: 'こよ' } }
    return { negative: { text: '来', reading: 'こ' }, polite: ki, te: ki, ...moods }
  }
  return undefined
}

const withLast = ({ word, reading }: Inflecting, last: string) => ({
  text: word.slice(0, -1) + last,
  reading: reading.slice(0, -1) + last,
})
