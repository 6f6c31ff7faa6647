import type { ContentClip, ContentWord } from './Content.ts'
import { loadContent } from './loadContent.ts'

let words: ReadonlyMap<string, ContentWord> | undefined
let clips: ReadonlyMap<string, ContentClip> | undefined

export const getWord = (id: string) => (words ??= byId(loadContent().words)).get(id)
export const getClip = (id: string) => (clips ??= byId(loadContent().clips)).get(id)

const byId = <T extends { id: string }>(items: readonly T[]) =>
  new Map(items.map((item) => [item.id, item]))
