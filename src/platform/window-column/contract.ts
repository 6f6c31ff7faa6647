/**
 * The screens are laid out for phones. In a window that is much wider they stand in a column, and
 * from this call on the window's width is that column's. Call it before anything is drawn.
 */
export type KeepToColumn = () => void
