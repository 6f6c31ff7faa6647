import { use, useEffect, useRef, useState, type ComponentRef } from 'react'
import { Animated, Easing, View, type TextInput } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { t } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { cn } from '@/ui/classNames'
import { IconControl, RAISED } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { SearchField } from '../controls/SearchField'
import type { LearningCenterHomeProps } from './LearningCenterHomeProps'

const { motion, vocabularySearch } = nativeVisualTokens
/** A page of pasted text finds nothing, and the services refuse it. */
const LONGEST_QUERY = 500

export function SearchHeader(props: LearningCenterHomeProps) {
  const { active = true, query = '', searchTotal, onQuery } = props
  const topInset = use(SafeAreaInsetsContext)?.top ?? 0
  const reduced = useReducedMotion({ assumed: false })
  const entrance = useEntrance(reduced)
  const input = useRef<ComponentRef<typeof TextInput>>(null)

  useEffect(() => {
    if (!active) return
    const timer = setTimeout(
      () => input.current?.focus(),
      reduced ? 0 : vocabularySearch.focusDelayMs,
    )
    return () => clearTimeout(timer)
  }, [active, reduced])

  return (
    <Animated.View style={[{ paddingTop: topInset }, entrance]}>
      <View className="flex-row items-center gap-2 px-page">
        <IconControl
          label={t('返回当前词表')}
          icon="nav.chevron-left"
          onPress={props.onSearch}
          className={cn('size-10', RAISED)}
        />
        <SearchField
          inputRef={input}
          placeholder={t('查词 · 日语、假名或中文')}
          value={query}
          maxLength={LONGEST_QUERY}
          onChangeText={onQuery}
          returnKeyType="search"
          onSubmitEditing={() => props.onSubmitSearch?.()}
          onClear={() => {
            onQuery?.('')
            input.current?.focus()
          }}
          containerClassName="flex-1 px-0"
          fieldClassName={cn('h-10 rounded-full', RAISED)}
        />
      </View>
      {query.trim() !== '' && searchTotal !== undefined && (
        <Text
          typography="caption"
          aria-live="polite"
          className="px-page tabular-nums text-ink-tertiary"
        >
          {t('{{count}} 条结果', { count: searchTotal })}
        </Text>
      )}
    </Animated.View>
  )
}

function useEntrance(reduced: boolean) {
  const [progress] = useState(() => new Animated.Value(0))
  useEffect(() => {
    progress.setValue(reduced ? 1 : 0)
    if (reduced) return
    const entrance = Animated.timing(progress, {
      toValue: 1,
      duration: motion.shortMs,
      easing: Easing.out(Easing.cubic),
      useNativeDriver,
      isInteraction: false,
    })
    entrance.start()
    return () => entrance.stop()
  }, [progress, reduced])
  const translateY = progress.interpolate({
    inputRange: [0, 1],
    outputRange: [-motion.offerEnterOffset, 0],
  })
  return { opacity: progress, transform: [{ translateY }] }
}
