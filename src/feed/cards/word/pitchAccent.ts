export type AccentedMora = {
  text: string
  /** The pitch is high on this mora. */
  high: boolean
  /** The pitch falls after it. */
  drop: boolean
}

/** The morae of a reading with their pitch, or null when the notation names no single fall within them. */
export function accentedMorae(reading: string, pitchAccent?: string | null): AccentedMora[] | null {
  const downstep = downstepPosition(pitchAccent ?? '')
  const morae = splitMorae(reading)
  if (downstep === null || morae.length === 0 || downstep > morae.length) return null
  return morae.map((text, index) => ({
    text,
    high: downstep === 1 ? index === 0 : index > 0 && (downstep === 0 || index < downstep),
    drop: index === downstep - 1,
  }))
}

/** っ and ー last as long as any other mora. The other small kana belong to the one before them. */
export function splitMorae(text: string): string[] {
  const morae: string[] = []
  for (const character of text) {
    if (morae.length > 0 && JOINS_MORA.has(character)) morae[morae.length - 1] += character
    else morae.push(character)
  }
  return morae
}

const JOINS_MORA = new Set('ゃゅょぁぃぅぇぉゎャュョァィゥェォヮ')

/** After how many morae the pitch falls, 0 for never. Words with several accents have no one answer. */
function downstepPosition(notation: string): number | null {
  const accent = notation.trim()
  if (accent === '⓪') return 0
  if (/^[①-⑳]$/.test(accent)) return accent.charCodeAt(0) - '①'.charCodeAt(0) + 1
  const digits = /^\[?([0-9]+)\]?$/.exec(accent)?.[1]
  return digits === undefined ? null : Number(digits)
}
