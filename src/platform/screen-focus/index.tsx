import type { ScreenFocus as PlatformScreenFocus } from './contract'

/** A phone does this by itself. */
export const ScreenFocus: PlatformScreenFocus = ({ children }) => children
