import { useId } from 'react'

/** For gradients and clip paths, whose names count for the whole page and must fit into `url(#…)`. */
export const useDrawingId = (): string => useId().replace(/[^\w-]/g, '')
