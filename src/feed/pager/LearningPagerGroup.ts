/** One vertical page of a feed: a word with its clips side by side, or a page of its own. */
export type LearningPagerGroup = {
  id: string
  /** Each page id stands in one group only. */
  ids: readonly string[]
  /** The page that shows when the group is on the screen. */
  selectedId: string
  /** The first page is the word's card. */
  hasLeadingCard?: boolean
}
