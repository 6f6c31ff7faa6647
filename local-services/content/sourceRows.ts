import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

const SOURCES = join(import.meta.dirname, 'sources')

export type SourceRow = {
  cells: string[]
  /** The last `[heading]` above the row. */
  heading: string
  /** File and line, for messages. */
  where: string
}

/** The rows of a source file: cells between `|`, comments after `#`, headings in brackets. */
export function sourceRows(file: string): SourceRow[] {
  let heading = ''
  return readFileSync(join(SOURCES, file), 'utf8')
    .split('\n')
    .flatMap((line, index) => {
      if (line.startsWith('[')) heading = line.trim().slice(1, -1)
      if (!line.trim() || /^[#[]/.test(line)) return []
      const cells = line.split('|').map((cell) => cell.trim())
      return [{ cells, heading, where: `${file}:${index + 1}` }]
    })
}

export const sourceFiles = (folder: string): string[] =>
  readdirSync(join(SOURCES, folder))
    .sort()
    .map((name) => `${folder}/${name}`)
