const LONGEST = 8

/** The beginning of a title, short enough for the capsule. It ends with a whole word, if it has one. */
export function shortLabel(title: string): string {
  const start = title.slice(0, LONGEST).trimEnd()
  const cutsWord = /\p{Script=Latin}{2}/u.test(title.slice(LONGEST - 1, LONGEST + 1))
  if (cutsWord) return start.replace(/\s+\S+$/, '')
  return start.replace(/[\ud800-\udbff]$/, '') // half a character would be drawn as a box
}
