import { reloadApp } from '@/platform/app-reload'
import type { StartAnewWhenReplaced } from './contract'

const running = new Set<string>()

export const startAnewWhenReplaced: StartAnewWhenReplaced = (name) => {
  if (__DEV__ && running.has(name)) void reloadApp()
  running.add(name)
}
