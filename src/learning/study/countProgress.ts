export type ProgressCount = {
  total: number
  mastered: number
  learning: number
  pending: number
  /** The share of mastered words, with one decimal. */
  percent: number
}

/** A word that is named twice counts once, with its last status. */
export function countProgress(words: Iterable<{ id: string; status: string }>): ProgressCount {
  const statuses = new Map<string, string>()
  for (const { id, status } of words) statuses.set(id, status)
  const total = statuses.size
  let [mastered, learning] = [0, 0]
  for (const status of statuses.values()) {
    if (status === 'mastered') mastered += 1
    else if (status === 'learned') learning += 1
  }
  const percent = total === 0 ? 0 : Math.round((mastered * 1000) / total) / 10
  return { total, mastered, learning, pending: total - mastered - learning, percent }
}
