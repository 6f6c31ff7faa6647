import { reloadAppAsync } from 'expo'
import type { ReloadApp } from './contract'

export const reloadApp: ReloadApp = () => reloadAppAsync()
