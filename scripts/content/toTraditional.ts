/*
 * Turns simplified Chinese into the traditional characters of Taiwan, then swaps in the wordings
 * listed in a source file.
 */
import { sourceRows } from '../../local-services/content/sourceRows.ts'
import { tool } from './tools.ts'

const convert = tool<{ Converter(options: object): (text: string) => string }>(
  'opencc-js',
).Converter({
  from: 'cn',
  to: 'tw',
})
const WORDINGS = sourceRows('taiwan.txt').map(({ cells }) => cells as [string, string])

/** What stands in corner brackets is Japanese, and stays as it is. */
export function toTraditional(simplified: string): string {
  return simplified.replace(/「.*?」|[^「]+/g, (piece) => {
    if (piece.startsWith('「')) return piece
    // The wordings run in file order on converted text, so an earlier replacement can be changed
    // by a later one.
    const worded = WORDINGS.reduce((text, [from, to]) => text.replaceAll(from, to), convert(piece))
    return worded.replaceAll('“', '「').replaceAll('”', '」')
  })
}
