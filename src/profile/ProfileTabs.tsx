import { useEffect, useRef, useState } from 'react'
import { Animated, View, type LayoutRectangle } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useReducedMotion } from '@/ui/useReducedMotion'

export type ProfileTab = 'week' | 'saved'

export const profileMotion = {
  tabMs: 300,
  /** Between the indicator and each side of its tab. */
  indicatorInset: 8,
  indicatorBaseWidth: 48,
  indicatorRestScale: 1,
} as const

const { tabMs, indicatorInset, indicatorBaseWidth, indicatorRestScale } = profileMotion

const TABS = [
  ['week', () => t('成长')],
  ['saved', () => t('我的·收藏')],
] as const

type Place = Pick<LayoutRectangle, 'x' | 'width'>

export function ProfileTabs({ tab, onTab }: { tab: ProfileTab; onTab: (tab: ProfileTab) => void }) {
  useTranslation()
  const [places, setPlaces] = useState<Partial<Record<ProfileTab, Place>>>({})
  const measure = (key: ProfileTab, { x, width }: Place) => {
    // In a browser, a page behind another one has no size.
    if (width > 0) setPlaces((now) => ({ ...now, [key]: { x, width } }))
  }
  const place = places[tab]
  return (
    <View role="tablist" className="flex-row border-b-[0.5px] border-rule">
      {TABS.map(([key, label]) => (
        <Control
          key={key}
          role="tab"
          aria-selected={key === tab}
          onPress={() => onTab(key)}
          onLayout={({ nativeEvent }) => measure(key, nativeEvent.layout)}
          className="min-h-11 flex-1 items-center justify-center web:-outline-offset-2"
        >
          <Text
            typography="body"
            weight="medium"
            numberOfLines={1}
            className={key === tab ? 'text-ink' : 'text-ink-tertiary'}
          >
            {label()}
          </Text>
        </Control>
      ))}
      {place && <Indicator {...place} />}
    </View>
  )
}

/** One bar that is moved and stretched: unlike its width, both can be animated beside the script. */
function Indicator({ x, width }: Place) {
  const reduced = useReducedMotion({ assumed: true })
  const [translateX] = useState(() => new Animated.Value(0))
  const [scaleX] = useState(() => new Animated.Value(indicatorRestScale))
  const isPlaced = useRef(false)
  useEffect(() => {
    const barWidth = Math.max(indicatorBaseWidth, width - 2 * indicatorInset)
    const targets = [
      [translateX, x + indicatorInset + (barWidth - indicatorBaseWidth) / 2],
      [scaleX, barWidth / indicatorBaseWidth],
    ] as const
    const jumps = reduced || !isPlaced.current
    isPlaced.current = true
    if (jumps) return targets.forEach(([value, target]) => value.setValue(target))
    const slide = Animated.parallel(
      targets.map(([value, toValue]) =>
        Animated.timing(value, { toValue, duration: tabMs, useNativeDriver }),
      ),
    )
    slide.start()
    return () => slide.stop()
  }, [x, width, reduced, translateX, scaleX])

  const look = { backgroundColor: useThemeColor('action'), transform: [{ translateX }, { scaleX }] }
  return <Animated.View style={[BAR, look]} />
}

const BAR = {
  position: 'absolute',
  bottom: 0,
  left: 0,
  width: indicatorBaseWidth,
  height: 2.5,
  borderRadius: 1.25,
} as const
