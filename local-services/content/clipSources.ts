import type { Translated } from './Content.ts'
import { pictureOf } from './language/lexicon.ts'
import { readLine } from './language/readLine.ts'
import type { Line } from './language/readLine.ts'
import { sourceFiles, sourceRows } from './sourceRows.ts'
import { translated } from './traditional.ts'

/** A line, and the directions for the scene in which it is said. */
export type Script = { line: Line; scene: string }

export type ClipSource = Script & {
  translation: Translated
  /** The series that the clip belongs to. */
  titles: Translated
}

let sources: readonly ClipSource[] | undefined

export const clipSources = () => (sources ??= readClipSources())

function readClipSources(): ClipSource[] {
  return sourceFiles('clips')
    .flatMap(sourceRows)
    .map(({ cells: [marked = '', english, chinese, scene], heading, where }) => {
      const [title, chineseTitle] = heading.split(' | ')
      if (!english || !chinese || !scene || !title || !chineseTitle) {
        throw new Error(`${where}: a clip needs a series, two translations and a scene`)
      }
      return {
        line: readLine(marked),
        scene,
        translation: translated(english, chinese),
        titles: translated(title, chineseTitle),
      }
    })
}

export function scriptKey({ line, scene }: Script): string {
  const shown = scene.replace(/[^\w :/-]+/g, (word) => `${word}=${pictureOf(word)}`)
  return `${line.text}|${line.reading}|${shown}`
}
