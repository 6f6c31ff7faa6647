import { createContext } from 'react'

/** How many swipes away from the shown page this one lies, through all the pagers around it. */
export const PageDistance = createContext(0)
