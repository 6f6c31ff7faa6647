/** The beats of a reading. A small ゃ belongs to the kana before it, punctuation is silent. */
export const morasOf = (reading: string): string[] =>
  reading.match(/[ぁ-ゖァ-ヺー][ぁぃぅぇぉゃゅょァィゥェォャュョ]?/g) ?? []

export const katakanaOf = (text: string): string =>
  text.replace(/[ぁ-ゖ]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) + 0x60))
