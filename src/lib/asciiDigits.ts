/** Where the digits of Arabic, Persian, Hindi and so on begin. */
const ZEROS = [...'٠۰߀०০੦૦୦௦౦೦൦๐໐༠၀០᱐꯰'].map((zero) => zero.charCodeAt(0))

/** An iPhone's number pad types the digits of its keyboard's language, such as ١٢٣ or १२३. */
export function asciiDigits(text: string): string {
  return text.replace(/[^\0-\x7f]/g, (character) => {
    const values = ZEROS.map((zero) => character.charCodeAt(0) - zero)
    return String(values.find((value) => value >= 0 && value <= 9) ?? character)
  })
}
