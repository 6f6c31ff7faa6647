import { groupLearningClips, type ClipRow, type GroupedPage } from './groupLearningClips'

/** A row, with the page that it shows when the learner arrives from above or below. */
export type ClipGroup = ClipRow & { selectedId: string }

type Direction = 'down' | 'up' | 'right' | 'left'

/** Where the learner is likely to go next, after moving in a direction. */
const LIKELY_NEXT: Record<Direction, readonly Direction[]> = {
  down: ['down', 'right', 'up', 'left'],
  up: ['up', 'right', 'down', 'left'],
  right: ['right', 'down', 'left', 'up'],
  left: ['left', 'down', 'right', 'up'],
}

/** The pages of a feed as the pager lays them out: words downwards, their clips to the right. */
export class LearningClipTopology {
  /** The same list, and the same groups in it, for as long as they don't change. */
  groups: readonly ClipGroup[] = []
  #pages: readonly GroupedPage[] = []
  #selectedIndex = -1
  #direction: Direction = 'down'

  update(pages: readonly GroupedPage[], index: number): void {
    const selectedId = pages[index]?.step.stepId
    const previousId = this.#pages[this.#selectedIndex]?.step.stepId
    const isSameLayout = haveSameLayout(pages, this.#pages)
    this.#pages = pages
    this.#selectedIndex = selectedId === undefined ? -1 : index
    if (isSameLayout && selectedId === previousId) return

    const before = this.groups
    const shown = new Set(before.map((group) => group.selectedId))
    const groups = (isSameLayout ? before : groupLearningClips(pages)).map((row, position) => {
      const chosen =
        row.ids.find((id) => id === selectedId) ?? row.ids.find((id) => shown.has(id)) ?? row.id
      const old = before[position]
      return isSameLayout && old?.selectedId === chosen ? old : { ...row, selectedId: chosen }
    })
    if (!isSameLayout || groups.some((group, at) => group !== before[at])) this.groups = groups
    if (selectedId && previousId && selectedId !== previousId) {
      this.#direction = this.#movement(before, previousId, selectedId) ?? this.#direction
    }
  }

  /** The position of the group that holds a page, or -1. */
  positionOf(index: number): number {
    return this.groups.findIndex(({ indices }) => indices.includes(index))
  }

  /** The pages next to one, the likeliest first. */
  neighbours(index: number): number[] {
    const position = this.positionOf(index)
    const row = this.groups[position]?.indices
    if (!row) return []
    const column = row.indexOf(index)
    const candidates: Record<Direction, number | undefined> = {
      down: shownIndex(this.groups[position + 1]),
      up: shownIndex(this.groups[position - 1]),
      right: row[column + 1],
      left: row[column - 1],
    }
    return LIKELY_NEXT[this.#direction].flatMap((direction) => candidates[direction] ?? [])
  }

  adjacent(): number[] {
    return this.neighbours(this.#selectedIndex)
  }

  /** Pages around the selected one, the nearest first. Those that aren't accepted are passed over. */
  nearby(count: number, accept: (index: number) => boolean = () => true): number[] {
    const found: number[] = []
    const seen = new Set([this.#selectedIndex])
    // A set is walked in the order of its additions, those made meanwhile too.
    for (const from of seen) {
      for (const index of this.neighbours(from)) {
        if (found.length >= count) return found
        if (seen.has(index)) continue
        seen.add(index)
        if (accept(index)) found.push(index)
      }
    }
    return found
  }

  clear(): void {
    this.groups = []
    this.#pages = []
    this.#selectedIndex = -1
    this.#direction = 'down'
  }

  #movement(before: readonly ClipGroup[], fromId: string, toId: string): Direction | undefined {
    const left = before.find(({ ids }) => ids.includes(fromId))
    const from = this.groups.findIndex(({ id }) => id === left?.id)
    const to = this.positionOf(this.#selectedIndex)
    if (!left || from < 0) return undefined
    if (from !== to) return to > from ? 'down' : 'up'
    return this.groups[to]!.ids.indexOf(toId) > left.ids.indexOf(fromId) ? 'right' : 'left'
  }
}

const shownIndex = (group: ClipGroup | undefined) =>
  group?.indices[group.ids.indexOf(group.selectedId)]

function haveSameLayout(a: readonly GroupedPage[], b: readonly GroupedPage[]): boolean {
  return (
    a.length === b.length &&
    a.every(({ step }, index) => {
      const other = b[index]!.step
      return (
        step.stepId === other.stepId &&
        step.target.targetId === other.target.targetId &&
        step.clip?.clipId === other.clip?.clipId
      )
    })
  )
}
