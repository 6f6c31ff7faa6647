// Source texts, in the order of the tabs and chips.
export const WORD_PROGRESS_LABELS = {
  all: '全部',
  mastered: '已掌握',
  learned: '学习中',
  pending: '未学',
} as const
export const WORD_DAY_LABELS = { all: '全部', study: '今日已学', review: '今日已复习' } as const

export type WordProgressFilter = keyof typeof WORD_PROGRESS_LABELS
export type WordDayFilter = keyof typeof WORD_DAY_LABELS
