const HALF_SYLLABLE = /([ぁ-ヿ々㐀-鿿])[b-df-hj-np-tv-zｂ-ｄｆ-ｈｊ-ｎｐ-ｔｖ-ｚ]{1,3}$/

/**
 * What a search looks for while a Japanese keyboard waits for a vowel: it shows "ねk" on the way from
 * ね to ねこ, and no word has that in it.
 */
export const withoutHalfSyllable = (typed: string): string => typed.replace(HALF_SYLLABLE, '$1')
