import type { ScreenReader } from './contract'

export const screenReader: ScreenReader = { announce() {} }
