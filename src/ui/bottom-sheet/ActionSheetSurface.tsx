/*
 * Draws a sheet at the bottom of a window, over a dimmed backdrop. Layout measures the sheet and
 * hands its height to useActionSheetMotion, whose one shared offset both slides the sheet and
 * fades the backdrop. The content's scroll position goes to the same hook, which uses it to decide
 * whether a drag moves the sheet. A press on the backdrop only calls onRequestClose; the slide out
 * begins when the caller turns isOpen to false.
 */
import { use, useState } from 'react'
import {
  KeyboardAvoidingView,
  Pressable,
  StyleSheet,
  View,
  useWindowDimensions,
} from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, {
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { t, useTranslation } from '@/i18n/translator'
import { SheetWindow } from '@/ui/SheetWindow'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { BottomSheetProps } from './BottomSheet'
import { useActionSheetMotion } from './useActionSheetMotion'

const {
  radius,
  maxHeightRatio: USUAL_HEIGHT_RATIO,
  dimOpacity,
} = nativeVisualTokens.clipActionSheet

export function ActionSheetSurface({ children, footer, ...sheet }: BottomSheetProps) {
  useTranslation()
  // onBack takes the place of onRequestClose only for requests that come from the window. The
  // backdrop calls onRequestClose either way.
  const { isOpen, maxHeightRatio = USUAL_HEIGHT_RATIO, onRequestClose, onBack } = sheet
  // Without a safe-area provider above, the context holds null and both insets count as 0.
  const { top = 0, bottom = 0 } = use(SafeAreaInsetsContext) ?? {}
  const windowHeight = useWindowDimensions().height
  // Starts as the window's height and follows the container once that is laid out, so the sheet
  // shrinks with it when the keyboard takes room. In a window of 800 with a ratio of 0.5 and a top
  // inset of 40, a container of 400 allows min(360, 400) = 360.
  const [containerHeight, setContainerHeight] = useState(windowHeight)
  // 0 means not yet measured: the backdrop stays invisible and the sheet does not move in.
  const [height, setHeight] = useState(0)
  const { scrollY, isScrolled, onScroll } = useContentScroll()
  const { offset, pan, scroll } = useActionSheetMotion({ ...sheet, height, scrollY })
  const canvas = useThemeColor('canvas')
  // A sheet 400 high at offset 100 gives 0.75 of dimOpacity. The offset can exceed the height, as
  // it may before the first move, and Math.max then keeps the opacity from going negative. The
  // height test avoids a division by 0.
  const dimming = useAnimatedStyle(() => ({
    opacity: height > 0 ? dimOpacity * Math.max(0, 1 - offset.get() / height) : 0,
  }))
  const sliding = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }))

  return (
    <SheetWindow label={sheet.label} isOpen={isOpen} onRequestClose={onBack ?? onRequestClose}>
      <KeyboardAvoidingView behavior="height" style={styles.fill}>
        <View
          className="flex-1 justify-end"
          onLayout={({ nativeEvent }) => setContainerHeight(nativeEvent.layout.height)}
        >
          <Animated.View style={[StyleSheet.absoluteFill, dimming]}>
            <Pressable
              role="button"
              aria-label={t('关闭')}
              tabIndex={-1}
              onPress={isOpen ? onRequestClose : undefined}
              // Without a colour of its own, Android's gestures would go through it to the page below.
              className="flex-1 bg-shadow-ink"
            />
          </Animated.View>
          <GestureDetector gesture={pan}>
            <Animated.View
              testID={sheet.testID}
              onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
              style={[
                styles.sheet,
                {
                  backgroundColor: canvas,
                  maxHeight: Math.min(containerHeight - top, windowHeight * maxHeightRatio),
                  pointerEvents: isOpen ? 'auto' : 'none',
                },
                sliding,
              ]}
            >
              <GestureDetector gesture={scroll}>
                <Animated.ScrollView
                  // A browser keeps every touch that it may scroll with. At the top it gets only
                  // those that lead further down, whatever the gesture library allows it.
                  className={isScrolled ? 'web:touch-pan-y!' : 'web:touch-pan-down!'}
                  onScroll={onScroll}
                  scrollEventThrottle={16}
                  bounces={false}
                  overScrollMode="never"
                  showsVerticalScrollIndicator={false}
                  keyboardShouldPersistTaps="handled"
                  contentContainerStyle={{ paddingBottom: footer ? 0 : bottom }}
                >
                  {children}
                </Animated.ScrollView>
              </GestureDetector>
              {footer && <View style={{ paddingBottom: bottom }}>{footer}</View>}
            </Animated.View>
          </GestureDetector>
        </View>
      </KeyboardAvoidingView>
    </SheetWindow>
  )
}

/**
 * Keeps the scroll position in two forms: the exact one as a shared value for the gesture, and a
 * React state that only tells the top from the rest, for the touch classes.
 */
function useContentScroll() {
  const scrollY = useSharedValue(0)
  const [isScrolled, setScrolled] = useState(false)
  const onScroll = useAnimatedScrollHandler(({ contentOffset: { y } }) => {
    // Only crossing the top causes a render: going from 0 to 12 schedules setScrolled(true), going
    // from 12 to 30 schedules nothing. The test needs the previous position, so scrollY is set
    // after it.
    if (y > 0 !== scrollY.get() > 0) scheduleOnRN(setScrolled, y > 0)
    scrollY.set(y)
  })
  return { scrollY, isScrolled, onScroll }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  sheet: { overflow: 'hidden', borderTopLeftRadius: radius, borderTopRightRadius: radius },
})
