/** Shown wherever the drawings of kana strokes are: their licence asks for it. */
export const kanaStrokeAttribution = {
  title: 'KanjiVG kana stroke geometry',
  creator: 'Ulrich Apel',
  copyright: 'KanjiVG is copyright Ulrich Apel',
  source: 'https://kanjivg.tagaini.net/',
  license: 'CC BY-SA 3.0',
  license_url: 'https://creativecommons.org/licenses/by-sa/3.0/',
  changes: 'SVG path data converted to JSON; host supplies colors and animation.',
} as const
