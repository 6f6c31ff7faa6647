import type { PlainTextLayout, PlainTextMeasurement } from './contract'

export type Line = { text: string; width: number }

// Japanese and Chinese break between any two characters, but no line may begin with one of these...
const NEVER_FIRST =
  /^[)\]}、。，．,.!?！？:：;；）】」』》〉〕…‥・ー～%％ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ々]/u
// ...nor end with one of these.
const NEVER_LAST = /[([{（【「『《〈〔]$/u
const IDEOGRAPHIC =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]/u

let segmenter: Intl.Segmenter | undefined
/** The segmenter loads its rules when it is made, which start-up needn't wait for. */
const graphemesOf = (text: string): Iterable<{ segment: string }> =>
  // A phone's script engine has none. Single characters do for a text without emoji.
  'Segmenter' in Intl
    ? (segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })).segment(text)
    : Array.from(text, (segment) => ({ segment }))

/** The box that a layout asks for, and the lines that fit into it. */
export function layOutPlainText(
  layout: PlainTextLayout,
  measureWidth: (text: string) => number,
): { box: PlainTextMeasurement; lines: Line[] } {
  const clamp = (width: number) => Math.max(layout.minWidth, Math.min(layout.maxWidth, width))
  const available = clamp(layout.width > 0 ? layout.width : layout.maxWidth)
  const lines = layout.text.split('\n').flatMap((text) => breakLine(text, available, measureWidth))
  const lineWidths = lines.map((line) => line.width)
  const width = layout.width > 0 ? available : clamp(Math.ceil(Math.max(...lineWidths)))
  return { box: { width, height: lines.length * layout.lineHeight, lineWidths }, lines }
}

function breakLine(
  text: string,
  available: number,
  measureWidth: (text: string) => number,
): Line[] {
  const lines: Line[] = []
  const finish = (content: string) => {
    const visible = content.trimEnd() // a space at the end of a line takes no room
    lines.push({ text: visible, width: measureWidth(visible) })
  }
  const fits = (content: string) => measureWidth(content.trimEnd()) <= available

  let current = ''
  for (const unit of unbreakableUnits(text)) {
    if (fits(current + unit)) {
      current += unit
      continue
    }
    if (current) finish(current)
    current = ''
    if (fits(unit)) {
      current = unit
      continue
    }
    for (const { segment } of graphemesOf(unit)) {
      if (current && !fits(current + segment)) {
        finish(current)
        current = ''
      }
      current += segment
    }
  }
  finish(current)
  return lines
}

/** Pieces that stay on one line: words with the space after them, single Japanese characters. */
function unbreakableUnits(text: string): string[] {
  const units: string[] = []
  for (const { segment } of graphemesOf(text)) {
    const last = units.at(-1)
    if (last === undefined || canBreakBetween(last, segment)) units.push(segment)
    else units[units.length - 1] = last + segment
  }
  return units
}

function canBreakBetween(before: string, after: string): boolean {
  if (/^\s/u.test(after) || NEVER_FIRST.test(after) || NEVER_LAST.test(before)) return false
  if (/[\s-]$/u.test(before)) return true
  const last = [...before].at(-1)!
  return IDEOGRAPHIC.test(last) || IDEOGRAPHIC.test(after)
}
