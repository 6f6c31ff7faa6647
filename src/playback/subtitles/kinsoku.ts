// Where a Japanese line may break: closing marks and small kana never begin a line, opening marks
// never end one.
const NO_LINE_START = marks(
  '、。，．！？!?,.:;：；・…‥',
  'ー〜～ゝゞ々',
  '」』）)】］｝》〉〕〗〙〛"\'”’',
  'ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ',
)
const NO_LINE_END = marks('「『（(【［[｛{《〈〔〖〘〚“‘')

export const isKinsokuNoLineStart = (text: string): boolean => consistsOf(NO_LINE_START, text)
export const isKinsokuNoLineEnd = (text: string): boolean => consistsOf(NO_LINE_END, text)

/** Puts together what has to stay on one line. */
export function groupKinsokuItems<Item>(
  items: readonly Item[],
  textOf: (item: Item) => string,
): Item[][] {
  const groups: Item[][] = []
  let opened = false
  for (const item of items) {
    const text = textOf(item)
    const group = groups.at(-1)
    if (group && (opened || isKinsokuNoLineStart(text))) group.push(item)
    else groups.push([item])
    opened = isKinsokuNoLineEnd(text)
  }
  return groups
}

function marks(...characters: string[]): ReadonlySet<string> {
  return new Set(characters.join(''))
}

function consistsOf(allowed: ReadonlySet<string>, text: string): boolean {
  const characters = [...text.replace(/\s/g, '')]
  return characters.length > 0 && characters.every((character) => allowed.has(character))
}
