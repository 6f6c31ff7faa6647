/** A word of one class is found as a word of these others, too. Earlier rows count for later ones. */
export const INFLECTION_TAG_EQUIVALENTS = [
  ['vs-i', ['vs-i', 'vs', 'vs-s']],
  ['vs-s', ['vs-s', 'vs', 'vs-i']],
  ['vs-c', ['vs-c', 'vs']],
  ['v1-s', ['v1-s', 'v1']],
  ['adj-i', ['adj-i', 'exp']],
  ['adj-ix', ['adj-ix', 'adj-i']],
  ['v5r-i', ['v5r-i', 'v5r']],
  ['v5k-s', ['v5k-s', 'v5k']],
  ['v5u-s', ['v5u-s', 'v5u']],
] as const

const CLASS_TAG = /^(v[1-5ksz]|adj-[\w-])[\w-]*$/

const GODAN_TAGS: Readonly<Record<string, string>> = {
  う: 'v5u',
  く: 'v5k',
  ぐ: 'v5g',
  す: 'v5s',
  つ: 'v5t',
  ぬ: 'v5n',
  ぶ: 'v5b',
  む: 'v5m',
  る: 'v5r',
}

/** The conjugation classes of a word, from tags ("v5k") or from Chinese names ("一类动词"). */
export function dictionaryInflectionTags(
  partsOfSpeech: readonly string[],
  reading: string,
): string[] {
  const tags = new Set(partsOfSpeech.filter((part) => CLASS_TAG.test(part)))
  const add = (...more: string[]) => more.forEach((tag) => tags.add(tag))

  const names = partsOfSpeech.join(' ')
  if (/二[类類]/.test(names)) add('v1', 'v1-s')
  if (/一[类類]/.test(names)) {
    const tag = GODAN_TAGS[reading.slice(-1)]
    if (tag) add(tag)
  }
  if (/三[类類]/.test(names)) {
    if (/(くる|[来來]る)$/.test(reading)) add('vk')
    else if (reading.endsWith('する')) add('vs', 'vs-i', 'vs-s', 'vs-c')
  }
  if (/形容[词詞]/.test(names)) add('adj-i')
  if (/形容[动動][词詞]/.test(names)) add('adj-na')

  for (const [tag, equivalents] of INFLECTION_TAG_EQUIVALENTS) {
    if (equivalents.some((each) => tags.has(each))) add(tag)
  }
  return [...tags]
}
