import type { SourceText } from '@/i18n/translator'
import type { LearningTab } from '@/learning/app/LearningNavigation'
import type { BrandIconName } from '@/ui/BrandIcon'

/** From left to right: key, label, icon. */
export const LEARNING_TABS: readonly (readonly [LearningTab, SourceText, BrandIconName])[] = [
  ['path', '路径', 'tab.path'],
  ['center', '词汇', 'tab.vocab'],
  ['home', '视频流', 'tab.feed'],
  ['immersion', '精听', 'clip.listening'],
  ['account', '我的', 'tab.account'],
]

export const MAIN_TAB_HEIGHT = 47

/** What stays free under the pages while the bar is there. */
export const navigationHeight = (bottomInset: number): number => MAIN_TAB_HEIGHT + bottomInset
