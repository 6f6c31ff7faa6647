/** A word as its card shows it, in the learner's language. */
export type StandardWordCard = Readonly<{
  word: string
  /** Empty when there is none. */
  reading: string
  romaji?: string
  /** In the dictionary's notation. */
  pitchAccent?: string
  pos?: string
  tags?: readonly string[]
  /** What it means in the clip's sentence. */
  meaning: string
  senses?: readonly WordCardSense[]
  phrases?: readonly WordCardPhrase[]
  inflections?: readonly WordCardInflection[]
  related?: readonly WordCardRelatedGroup[]
  /** The dictionary hasn't answered yet. */
  loading?: boolean
}>

export type WordCardSense = Readonly<{
  gloss: string
  partsOfSpeech: readonly string[]
  reading?: string
  pitchAccent?: string
  /** Annotations in these two languages. */
  japanese?: string
  chinese?: string
  explanation?: string
}>

export type WordCardPhrase = Readonly<{ text: string; translation?: string }>

export type WordCardInflection = Readonly<{ label: string; plain?: string; polite?: string }>

export type WordCardRelatedWord = Readonly<{ text: string; reading?: string; meaning?: string }>

export type WordCardRelatedGroup = Readonly<{
  kind: 'synonym' | 'antonym' | 'related'
  words: readonly WordCardRelatedWord[]
}>
