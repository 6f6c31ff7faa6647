/** A word of this class, or a form with this tag, changes its ending to another one. */
export type Change = readonly [tag: string, ending: string, changed: string]

// Verbs of the first group: the kana that their last one moves through, and what stands before た.
const GODAN = [
  ['v5k', 'かきくけこ', 'い'],
  ['v5s', 'さしすせそ', 'し'],
  ['v5t', 'たちつてと', 'っ'],
  ['v5u', 'わいうえお', 'っ'],
  ['v5r', 'らりるれろ', 'っ'],
  ['v5k-s', 'かきくけこ', 'っ'], // 行く
  ['v5u-s', 'わいうえお', 'う'], // 問う
  ['v5r-i', 'らりるれろ', 'っ'], // ある
  ['v4r', 'らいるれろ', 'っ'], // ござる
  ['v5aru', 'らいるれろ', 'っ'], // くださる
] as const
const VOICED_GODAN = [
  ['v5g', 'がぎぐげご', 'い'],
  ['v5b', 'ばびぶべぼ', 'ん'],
  ['v5n', 'なにぬねの', 'ん'],
  ['v5m', 'まみむめも', 'ん'],
] as const

const column = (vowel: number): Change[] =>
  [...GODAN, ...VOICED_GODAN].map(([tag, kana]) => [tag, kana[2]!, kana[vowel]!])
const beforeTa = (verbs: typeof GODAN | typeof VOICED_GODAN): Change[] =>
  verbs.map(([tag, kana, sound]) => [tag, kana[2]!, sound])

/** The stems of the first group, by their vowel or by what follows them. */
export const godan = {
  a: column(0),
  i: column(1),
  u: column(2),
  e: column(3),
  o: column(4),
  ta: beforeTa(GODAN),
  da: beforeTa(VOICED_GODAN),
}

// The second group, and the irregular verbs. 来る hides in its kanji what くる shows.
export const ichidan = (changed: string): Change[] => [
  ['v1', 'る', changed],
  ['v1-s', 'る', changed],
]
export const kuru = (kana: string, rest: string): Change[] => [
  ['vk', 'くる', kana + rest],
  ['vk', '来る', `来${rest}`],
]
export const suru = (changed: string): Change[] => [
  ['vs-i', 'する', changed],
  ['vs-s', 'する', changed],
]
export const zuru = (changed: string): Change[] => [['vz', 'ずる', changed]]
export const adjective = (...changed: string[]): Change[] =>
  changed.map((each) => ['adj-i', 'い', each])

export const VERBS = [
  ...godan.u,
  ...ichidan('る'),
  ...kuru('く', 'る'),
  ...suru('する'),
  ...zuru('ずる'),
]
/** What ends a plain sentence: present or past. */
export const PLAIN_FORMS = [...VERBS, ...adjective('い'), ['stem-past', '', ''] as const]

/** Something that is added to a form. */
export const after = (tag: string, ...endings: string[]): Change[] =>
  endings.map((ending) => [tag, '', ending])
/** The same changes, with more behind them. */
export const followedBy = (changes: readonly Change[], ...endings: string[]): Change[] =>
  endings.flatMap((more) =>
    changes.map(([tag, ending, changed]): Change => [tag, ending, changed + more]),
  )
/** Endings and what is said in their place. */
export const shortened = (tag: string, pairs: Record<string, string>): Change[] =>
  Object.entries(pairs).map(([short, full]) => [tag, full, short])

// すごい becomes すげえ, さむい さみい: both vowels melt into one long one.
export const SLANG_ADJECTIVES: Change[] = [
  'かきくけこ',
  'さしすせそ',
  'たちつてと',
  'なにぬねの',
  'まみむめも',
  'らりるれろ',
  'がぎぐげご',
  'ざじずぜぞ',
  'だぢづでど',
  'ばびぶべぼ',
].flatMap(([a, i, u, e, o]) => [
  ...['え', 'ぇ', 'ー'].flatMap((long): Change[] => [
    ['adj-i', `${a}い`, e! + long],
    ['adj-i', `${o}い`, e! + long],
  ]),
  ...['い', 'ぃ', 'ー'].map((long): Change => ['adj-i', `${u}い`, i! + long]),
])
