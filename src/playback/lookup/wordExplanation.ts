import { joinGlosses, t, translateKnown } from '@/i18n/translator'
import { entriesOf, type OpenLookupState } from './SubtitleLookupState'

const PART_OF_SPEECH_LABELS = new Map([
  ['名詞', '名词'],
  ['動詞', '动词'],
  ['形容詞', '形容词'],
  ['形容動詞', '形容动词'],
  ['副詞', '副词'],
  ['助詞', '助词'],
  ['助動詞', '助动词'],
  ['接続詞', '接续词'],
  ['感動詞', '感叹词'],
  ['連体詞', '连体词'],
])
/** The analysis could not tell what these are. */
const UNTOLD = ['不明', 'その他']
const CIRCLED_DIGITS = '⓪①②③④⑤⑥⑦⑧⑨'

/** What a card says of a selection. The sentence's own explanation goes before the dictionary's. */
export function wordExplanation({ selection, items }: OpenLookupState, pitchAccent?: string) {
  const focused = selection.units.find(({ key }) => key === selection.focusKey)
  const explanation = selection.explanation ?? focused?.explanation
  const entries = items.flatMap(entriesOf)
  const unlessLiteral = (text = '') => (text.trim() === selection.literal.trim() ? '' : text.trim())
  const baseForm = unlessLiteral(explanation?.baseForm ?? selection.baseForm)
  const pos = selection.pos?.trim() ?? ''
  const facts = [
    unlessLiteral(explanation?.reading ?? selection.reading),
    selection.romanization?.trim(),
    accentText((pitchAccent ?? entries[0]?.pitchAccent ?? '').trim()),
    !UNTOLD.includes(pos) && translateKnown(PART_OF_SPEECH_LABELS.get(pos) ?? pos),
    baseForm && t('原形'),
  ]
  const glosses = entries.flatMap(({ definitions }) => definitions[0]?.senses[0]?.glosses ?? [])
  return {
    entries,
    metaLine: facts.filter(Boolean).join(' · '),
    /** Ends the line above. */
    baseForm,
    text: explanation?.text || joinGlosses(glosses),
  }
}

function accentText(accent: string): string {
  if (!accent || accent.startsWith('音调')) return accent
  const digit = /\d/.exec(accent)?.[0]
  return t('音调 {{accent}}', { accent: digit ? CIRCLED_DIGITS.charAt(Number(digit)) : accent })
}
