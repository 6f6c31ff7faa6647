import type { ExitApp } from './contract'

export const exitApp: ExitApp = () => window.close()
