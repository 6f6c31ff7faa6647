/** As much of a page as says where it belongs. */
export type GroupedPage = {
  step: { stepId: string; target: { targetId: string }; clip?: { clipId: string } }
}

/** One row of the pager: the pages of a word, and where they stand in the list of all pages. */
export type ClipRow = { id: string; ids: readonly string[]; indices: readonly number[] }

export function groupLearningClips(pages: readonly GroupedPage[]): ClipRow[] {
  const rows: { id: string; ids: string[]; indices: number[] }[] = []
  const clipsOfRow = new Set<string>()
  pages.forEach(({ step: { stepId, target, clip } }, index) => {
    const clipId = clip?.clipId ?? stepId
    const row = rows.at(-1)
    const event = eventOf(stepId)
    const continues =
      row &&
      target.targetId === pages[index - 1]?.step.target.targetId &&
      (event === undefined || event === eventOf(row.id)) &&
      !clipsOfRow.has(clipId)
    if (continues) {
      row.ids.push(stepId)
      row.indices.push(index)
    } else {
      rows.push({ id: stepId, ids: [stepId], indices: [index] })
      clipsOfRow.clear()
    }
    clipsOfRow.add(clipId)
  })
  return rows
}

const eventOf = (stepId: string) => (stepId.startsWith('rev_') ? stepId.split(':')[0] : undefined)
