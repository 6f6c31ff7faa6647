export type ProgressCount = {
  total: number
  mastered: number
  learning: number
  pending: number
  /** Of the mastered words, with one decimal. */
  percent: number
}

/** A word that is named twice counts once, with its last status. */
export function countProgress(words: Iterable<{ id: string; status: string }>): ProgressCount {
  const statuses = [...new Map(Array.from(words, ({ id, status }) => [id, status])).values()]
  const count = (wanted: string) => statuses.filter((status) => status === wanted).length
  const total = statuses.length
  const mastered = count('mastered')
  const learning = count('learned')
  const percent = total === 0 ? 0 : Math.round((mastered * 1000) / total) / 10
  return { total, mastered, learning, pending: total - mastered - learning, percent }
}
