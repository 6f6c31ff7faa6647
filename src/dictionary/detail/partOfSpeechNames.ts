import { translateKnown, type SourceText } from '@/i18n/translator'

/** The tags of the large dictionary. Other entries name their parts of speech in words. */
const TAGS: readonly (readonly [RegExp, SourceText | null])[] = [
  [/^(n|n-[a-z]+|vs|adj-no)$/, '名词'],
  [/^(vi|vt|unc|ctr|v-unspec)$/, null],
  [/^v[1-5a-z][a-z0-9-]*$/, '动词'],
  [/^adj-ix?$/, '形容词'],
  [/^adj-(na|nari|t)$/, '形容动词'],
  [/^adj-[a-z]+$/, '连体词'],
  [/^adv(-[a-z]+)?$/, '副词'],
  [/^(aux|cop)(-[a-z]+)?$/, '助动词'],
  [/^prt$/, '助词'],
  [/^conj$/, '接续词'],
  [/^int$/, '感叹词'],
  [/^exp$/, '感嘆詞'],
  [/^pn$/, '代名詞'],
  [/^num$/, '数詞'],
  [/^pref$/, '接頭辞'],
  [/^suf$/, '接尾辞'],
]

/** What to call the parts of speech of a sense, each once. What a name can't tell is left out. */
export function partOfSpeechNames(parts: readonly string[]): string[] {
  const names = parts.flatMap((part) => {
    const known = TAGS.find(([tag]) => tag.test(part))
    if (!known) return part
    return known[1] ? translateKnown(known[1]) : []
  })
  return [...new Set(names)]
}
