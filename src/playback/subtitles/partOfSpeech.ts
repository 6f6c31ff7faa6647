const NAMES = new Map([
  ['Meshi', '名詞'],
  ['Dai:Meshi', '代名詞'],
  ['Keiyoushi', '形容詞'],
  ['Keiyou:Doushi', '形容動詞'],
  ['Keiyou:Doushi:Gokan', '形容動詞五感'],
  ['Fukushi', '副詞'],
  ['Rentaishi', '連体詞'],
  ['Joshi', '助詞'],
  ['Jo:Doushi', '助動詞'],
  ['Doushi', '動詞'],
  ['Suffix', '接尾辞'],
  ['Prefix', '接頭辞'],
  ['Conjunction', '接続詞'],
  ['Interjection', '感嘆詞'],
  ['Number', '数詞'],
  ['Unknown', '不明'],
  ['Symbol', '記号'],
  ['Other', 'その他'],
])

/** The Japanese name for a tag of the analysis. A tag that is unknown may be a name already. */
export function japanesePartOfSpeech(tag?: string | null): string | undefined {
  return tag ? (NAMES.get(tag) ?? tag) : undefined
}

export function isSubtitleSymbolPos(name?: string): boolean {
  return name !== undefined && (name === 'Symbol' || name.includes('記号'))
}
