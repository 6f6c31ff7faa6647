import { useEffect } from 'react'
import { View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'

const { node, cue } = COURSE_PATH_LAYOUT
const FLOAT = { duration: cue.floatHalfPeriodMs, easing: Easing.inOut(Easing.sin) }

/** The bubble that bobs above the next lesson. */
export function PathStartCue({
  active,
  reducedMotion,
}: {
  active: boolean
  reducedMotion: boolean
}) {
  const offset = useSharedValue(0)
  const opacity = useSharedValue(1)
  useEffect(() => {
    if (!active || reducedMotion) return
    opacity.set(0)
    opacity.set(withTiming(1, { duration: cue.revealMs }))
    offset.set(withRepeat(withTiming(-cue.floatDistance, FLOAT), -1, true))
    return () => {
      offset.set(0)
      opacity.set(1)
    }
  }, [active, reducedMotion, offset, opacity])

  const floating = useAnimatedStyle(() => ({
    opacity: opacity.get(),
    transform: [{ translateY: offset.get() }],
  }))
  const { minWidth, minHeight, padding, radius, arrow } = cue
  return (
    <View
      testID="path-start-cue"
      aria-hidden
      className="pointer-events-none absolute items-center"
      style={{ bottom: node.height + cue.gap, left: -node.width, right: -node.width }}
    >
      <Animated.View style={[{ alignItems: 'center' }, floating]}>
        <View
          className="justify-center border border-card-rim bg-canvas shadow-card"
          style={{ minWidth, minHeight, padding, borderRadius: radius }}
        >
          <Text weight="bold" className="text-center text-action" style={cue.type}>
            {t('开始')}
          </Text>
        </View>
        <View
          className="border-r border-b border-card-rim bg-canvas"
          style={{
            width: arrow,
            height: arrow,
            marginTop: -arrow / 2,
            transform: [{ rotate: '45deg' }],
          }}
        />
      </Animated.View>
    </View>
  )
}
