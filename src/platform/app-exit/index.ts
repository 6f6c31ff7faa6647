import { BackHandler } from 'react-native'
import type { ExitApp } from './contract'

export const exitApp: ExitApp = () => BackHandler.exitApp()
