/*
 * Opens a sheet over a scrim and fills it with either the lesson's or the day's content, depending
 * on `lessonContext`. `useOpening` supplies the two animated values for the entrance, one for the
 * sheet and one for the scrim. The scrim, the close button and the window's own close request all
 * lead to `onClose`. Whether the sheet is mounted is up to the parent, and no closing animation is
 * played here.
 */
import { use, useLayoutEffect } from 'react'
import { Animated, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { FEED_RING_PRESENTATION as RING } from '@/ui/clip-geometry/clipPresentation'
import { pressOpacity } from '@/ui/pressFeedback'
import { SheetHandle } from '@/ui/SheetHandle'
import { SheetWindow } from '@/ui/SheetWindow'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import type { FeedTaskCapsuleProps } from '../FeedTaskCapsule'
import { EASE_OUT, play, timeTo, useAnimatedNumber } from '../motion'
import { DayPlanContent } from './DayPlanContent'
import { LessonPlanContent } from './LessonPlanContent'
import type { TaskProgress } from './taskProgress'

/**
 * Both contents take these props too. They import the type alone, which vanishes at run time, so
 * there is no import cycle between them and the sheet.
 */
export type PlanSheetProps = {
  task: FeedTaskCapsuleProps
  progress: TaskProgress
  onClose: () => void
}

/**
 * `maxHeightRatio` is a share of the height, so 0.8 would become '80%'. Content taller than that
 * scrolls.
 */
const { radius, maxHeightRatio } = nativeVisualTokens.clipActionSheet

/** The day's plan, or inside a lesson where the learner stands in it. */
export function PlanSheet(props: PlanSheetProps) {
  useTranslation()
  const { task, onClose } = props
  // Read from the context directly because it is null without a provider, where the library's own
  // hook would throw. The padding below then falls back to 24, while an inset of 34 gives 48.
  const bottomInset = use(SafeAreaInsetsContext)?.bottom ?? 0
  const { sheetTranslate, scrimOpacity } = useOpening()
  // Serves as the window's label and as the visible heading. It must test the same field as the
  // content further down, or the heading would name the wrong plan.
  const title = t(task.lessonContext ? '课程巩固' : '今日计划')
  // The scrim fills the window behind the sheet, so a press beside the sheet closes it. It is kept
  // out of the tab order, as the close button offers keyboard users the same action.
  return (
    <SheetWindow label={title} onRequestClose={onClose}>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: scrimOpacity }]}>
        <Pressable
          testID="dismiss-feed-control-sheet"
          role="button"
          aria-label={t('关闭')}
          tabIndex={-1}
          onPress={onClose}
          className="flex-1 bg-media-scrim"
        />
      </Animated.View>
      <Animated.View
        style={{
          maxHeight: `${maxHeightRatio * 100}%`,
          transform: [{ translateY: sheetTranslate }],
        }}
      >
        <View
          testID="feed-control-sheet"
          className="shrink gap-3 bg-sheet px-page pt-2.5 shadow-float"
          style={{
            borderTopLeftRadius: radius,
            borderTopRightRadius: radius,
            paddingBottom: Math.max(24, bottomInset + 14),
          }}
        >
          <SheetHandle />
          <View className="flex-row items-center justify-between pl-1">
            <Text role="heading" typography="subheading" weight="bold">
              {title}
            </Text>
            <Pressable
              testID="close-feed-control-sheet"
              role="button"
              aria-label={t('关闭')}
              hitSlop={6}
              onPress={onClose}
              className="size-8 items-center justify-center rounded-full bg-fill"
              style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
            >
              <BrandIcon
                name="nav.close"
                size={nativeVisualTokens.iconSize.micro}
                className="text-ink-secondary"
                aria-hidden
              />
            </Pressable>
          </View>
          <ScrollView bounces={false} contentContainerClassName="rings-inside gap-3">
            {task.lessonContext ? (
              <LessonPlanContent {...props} lesson={task.lessonContext} />
            ) : (
              <DayPlanContent {...props} />
            )}
          </ScrollView>
        </View>
      </Animated.View>
    </SheetWindow>
  )
}

/**
 * Runs the entrance once on mounting, from the starting values given here. Reduced motion keeps
 * the same path with a duration of 0, so both values still arrive at their ends.
 */
function useOpening() {
  const reduced = useReducedMotion({ assumed: false })
  const sheetTranslate = useAnimatedNumber(RING.sheetTravel)
  const scrimOpacity = useAnimatedNumber(0)
  // A layout effect starts the motion before the first paint. What `play` returns is handed to
  // React as the cleanup.
  useLayoutEffect(
    () =>
      play(
        timeTo(sheetTranslate, 0, { duration: reduced ? 0 : RING.sheetSlideMs, easing: EASE_OUT }),
        timeTo(scrimOpacity, 1, { duration: reduced ? 0 : RING.sheetScrimMs }),
      ),
    [reduced, sheetTranslate, scrimOpacity],
  )
  return { sheetTranslate, scrimOpacity }
}
