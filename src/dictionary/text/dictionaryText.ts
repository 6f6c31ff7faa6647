/** Without ヵ and ヶ, which are signs for counting and no syllables. */
const KATAKANA = /[ァ-ヴ]/g
const HIRAGANA_OFFSET = 'あ'.charCodeAt(0) - 'ア'.charCodeAt(0)

/** The form in which dictionary texts are compared: hiragana, lower case, single blanks. */
export function normalizeDictionaryText(text: string): string {
  return (
    text
      .normalize('NFKC')
      .toLowerCase()
      // Not by the kana library, with which a search of 10,000 words holds up the keyboard.
      .replace(KATAKANA, (kana) => String.fromCharCode(kana.charCodeAt(0) + HIRAGANA_OFFSET))
      .trim()
      .replace(/\s+/g, ' ')
  )
}

export function dictionaryWords(text: string): string[] {
  return normalizeDictionaryText(text).match(/[\p{L}\p{N}]+(?:['’][\p{L}\p{N}]+)*/gu) ?? []
}
