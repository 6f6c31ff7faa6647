import { Pressable, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { LEARNING_TABS, MAIN_TAB_HEIGHT } from './learningTabs'
import type { LearningTab } from '@/learning/app/LearningNavigation'

const PILL_HEIGHT = MAIN_TAB_HEIGHT + 9
const SMALLEST_BOTTOM_PADDING = 8

export type TabBarProps = {
  activeTab: LearningTab
  visible: boolean
  disabled: boolean
  /** Called for the tabs that are not active. */
  onPress: (tab: LearningTab) => void
}

/** Floats over the lower edge of the pages, and lets touches beside it through. */
export function TabBar({ activeTab, visible, disabled, onPress }: TabBarProps) {
  const language = useInterfaceLanguage()
  const bottomInset = useSafeAreaInsets().bottom
  return (
    <View
      className={cn(
        'absolute inset-x-0 bottom-0 px-page',
        // In a browser the icons of disabled tabs take touches, whatever is said around them.
        visible
          ? 'pointer-events-box-none opacity-100'
          : 'pointer-events-none opacity-0 web:invisible',
      )}
      style={{ paddingBottom: Math.max(SMALLEST_BOTTOM_PADDING, bottomInset) }}
      aria-hidden={!visible}
    >
      <View
        role="tablist"
        className="w-full flex-row rounded-full border border-whisper-border bg-whisper-surface p-1 shadow-float"
        style={{ height: PILL_HEIGHT }}
      >
        {LEARNING_TABS.map(([tab, label, icon]) => {
          const selected = tab === activeTab
          return (
            <Pressable
              key={tab}
              role="tab"
              aria-label={t(label)}
              aria-selected={selected}
              aria-disabled={disabled}
              disabled={disabled || !visible}
              onPress={() => !selected && onPress(tab)}
              className={cn(
                'flex-1 items-center justify-center rounded-full',
                selected && 'bg-action-soft',
              )}
            >
              <BrandIcon
                name={icon}
                weight={selected ? 'fill' : 'regular'}
                size={nativeVisualTokens.navigation.iconSize}
                className={selected ? 'text-action' : 'text-ink-secondary'}
                aria-hidden
              />
              <Text
                typography="micro"
                weight="semibold"
                language={language}
                numberOfLines={1}
                className={selected ? 'text-action-text' : 'text-ink-tertiary'}
              >
                {t(label)}
              </Text>
            </Pressable>
          )
        })}
      </View>
    </View>
  )
}
