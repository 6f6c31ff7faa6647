import type { ReloadApp } from './contract'

export const reloadApp: ReloadApp = async () => location.reload()
