import type { KeepToColumn } from './contract'

// A phone's window is the column.
export const keepToColumn: KeepToColumn = () => {}
