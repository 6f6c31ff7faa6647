import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { dictionaryInflectionTags } from '../../../src/dictionary/text/inflectionTags.ts'
import { loadContent } from '../../content/loadContent.ts'
import {
  edictEntry,
  edictHead,
  edictId,
  edictSenses,
  shownWord,
  withoutMarks,
} from './edictEntry.ts'
import { createSearchIndex } from './searchIndex.ts'
import type { Shelf } from './Shelf.ts'

const DEBIAN_FILE = '/usr/share/edict/edict'
/** Between these many, other requests are answered. */
const LINES_IN_ONE_TURN = 2000

/** The file that the setting `EDICT_FILE` names (none when it is empty), or that of Debian's package. */
export function installedEdict(): string | undefined {
  const file = process.env.EDICT_FILE ?? (existsSync(DEBIAN_FILE) ? DEBIAN_FILE : '')
  return file || undefined
}

/** The words of an EDICT file that our own content lacks. They are explained in English only. */
export async function loadEdictShelf(file: string, signal: AbortSignal): Promise<Shelf> {
  const all = new TextDecoder('euc-jp').decode(await readFile(file, { signal })).split('\n')
  const isCommon = (line: string) => line.endsWith('/(P)/')
  const ordered = [...all.filter(isCommon), ...all.filter((line) => !isCommon(line))]
  const ours = new Set(
    loadContent().words.flatMap(({ word, reading, spellings }) =>
      [word, ...spellings].map((written) => `${written} ${reading}`),
    ),
  )

  const lines: string[] = []
  const rows = new Map<string, number>()
  const rowsByLook = new Map<string, number>()
  const headOf = (row: number) => edictHead(lines[row]!)!
  const index = createSearchIndex((row) => {
    const head = headOf(row)
    const parts = edictSenses(head).flatMap((sense) => sense.parts_of_speech)
    return dictionaryInflectionTags(parts, head.reading)
  })

  for (const [position, line] of ordered.entries()) {
    if (position % LINES_IN_ONE_TURN === 0) await nextTurn(undefined, { signal })
    const head = edictHead(line)
    if (!head) continue
    const { word, reading } = head
    const shown = shownWord(head)
    if (ours.has(`${word} ${reading}`) || ours.has(`${shown} ${reading}`)) continue
    const meanings = head.meanings.map(withoutMarks)

    // A word in kana has a line for each way to write it in kanji, and all would look the same.
    const look = shown === word ? undefined : `${shown} ${meanings.join('/')}`
    const alike = look === undefined ? undefined : rowsByLook.get(look)
    if (alike !== undefined) {
      index.add(alike, [word], [])
      continue
    }
    const id = edictId(head)
    const twin = rows.get(id)
    const row = twin ?? lines.length
    // Some hundred pairs come twice, with other meanings.
    lines[row] = twin === undefined ? line : `${lines[row]}${head.meanings.join('/')}/`
    rows.set(id, row)
    if (look !== undefined) rowsByLook.set(look, row)
    index.add(row, [word, reading], meanings)
  }
  index.find({ variants: ['warm up'], deconjugations: [] }) // the first scan joins the lines

  return {
    rowOf: (id) => rows.get(id),
    entry: (row) => edictEntry(headOf(row)),
    index: () => index,
  }
}
