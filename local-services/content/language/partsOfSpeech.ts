import type { PartOfSpeech, Translated } from '../Content.ts'
import { translated } from '../traditional.ts'

const kind = (tag: string, en: string, chinese: string) => ({ tag, name: translated(en, chinese) })

/**
 * The tag that an analysis gives it, and its name in a dictionary entry. The application tells how a
 * verb conjugates from these very Chinese names.
 */
export const PARTS_OF_SPEECH: Record<PartOfSpeech, { tag: string; name: Translated }> = {
  noun: kind('Meshi', 'noun', '名词'),
  name: kind('Meshi', 'proper noun', '专有名词'),
  pronoun: kind('Dai:Meshi', 'pronoun', '代词'),
  number: kind('Number', 'numeral', '数词'),
  godan: kind('Doushi', 'godan verb', '一类动词'),
  ichidan: kind('Doushi', 'ichidan verb', '二类动词'),
  irregular: kind('Doushi', 'irregular verb', '三类动词'),
  'i-adjective': kind('Keiyoushi', 'i-adjective', '形容词'),
  'na-adjective': kind('Keiyou:Doushi', 'na-adjective', '形容动词'),
  adverb: kind('Fukushi', 'adverb', '副词'),
  determiner: kind('Rentaishi', 'determiner', '连体词'),
  particle: kind('Joshi', 'particle', '助词'),
  auxiliary: kind('Jo:Doushi', 'auxiliary', '助动词'),
  conjunction: kind('Conjunction', 'conjunction', '接续词'),
  suffix: kind('Suffix', 'suffix', '接尾词'),
  phrase: kind('Interjection', 'expression', '惯用语'),
}
