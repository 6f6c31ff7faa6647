/** A pager asks for more when `loadMoreThreshold` pages or fewer are left ahead of the learner. */
type Pagination = Readonly<{ pageSize: number; loadMoreThreshold: number }>

/** The words of the signed-in feed. */
export const learningVerticalPagination: Pagination = { pageSize: 8, loadMoreThreshold: 4 }
/** The further clips of one word. */
export const learningHorizontalPagination: Pagination = { pageSize: 6, loadMoreThreshold: 3 }
export const guestHorizontalPagination: Pagination = { pageSize: 6, loadMoreThreshold: 3 }

/** How many clips of a word are asked for at once, to choose from. */
export const candidatePageSize = 20
