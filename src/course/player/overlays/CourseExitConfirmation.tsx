import { Portal } from 'heroui-native/portal'
import { useId, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useActionSheetMotion } from '@/ui/bottom-sheet/useActionSheetMotion'
import { t, useTranslation } from '@/i18n/translator'
import { Image } from '@/platform/image'
import { cn } from '@/ui/classNames'
import { SheetHandle } from '@/ui/SheetHandle'
import { SheetWindow } from '@/ui/SheetWindow'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useOverlayPresence } from '@/ui/useOverlayPresence'
import { COURSE_EXIT, exitSheetHeight } from './courseExit'

export type CourseExitConfirmationProps = {
  open: boolean
  /** The lesson's title. */
  title: string
  completed: number
  total: number
  heading?: string
  note?: string
  continueLabel?: string
  /** Also when the sheet is dragged or tapped away. */
  onContinue(): void
  onExit(): void
}

/** Asks before a lesson is left. */
export function CourseExitConfirmation(props: CourseExitConfirmationProps) {
  const name = useId()
  const { mounted, onClosed } = useOverlayPresence(props.open)
  if (!mounted) return null
  return (
    <Portal name={`course-exit-${name}`}>
      <ExitSheet {...props} onClosed={onClosed} />
    </Portal>
  )
}

function ExitSheet({ onClosed, ...props }: CourseExitConfirmationProps & { onClosed(): void }) {
  useTranslation()
  const { open, heading = t('要暂时离开这节课吗？'), onContinue } = props
  const insets = useSafeAreaInsets()
  const [contentHeight, setContentHeight] = useState<number>()
  const height = exitSheetHeight({
    windowHeight: useWindowDimensions().height,
    insets,
    contentHeight,
  })
  const scrollY = useSharedValue(0)
  const { offset, pan, scroll } = useActionSheetMotion({
    isOpen: open,
    height,
    scrollY,
    onRequestClose: onContinue,
    onClosed,
  })
  const backdrop = useAnimatedStyle(() => ({ opacity: Math.max(0, 1 - offset.get() / height) }))
  const slide = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }))
  return (
    <SheetWindow label={heading} isOpen={open} onRequestClose={onContinue}>
      <Animated.View style={[StyleSheet.absoluteFill, backdrop]}>
        <Pressable
          aria-hidden
          tabIndex={-1}
          className="flex-1 bg-media-scrim"
          onPress={onContinue}
        />
      </Animated.View>
      <GestureDetector gesture={pan}>
        <Animated.View style={[{ height }, slide]}>
          <View className="flex-1 rounded-t-sheet bg-sheet">
            <View
              style={[
                nativeVisualTokens.sheetHandle.container,
                { height: COURSE_EXIT.handleReserve },
              ]}
            >
              <SheetHandle />
            </View>
            <GestureDetector gesture={scroll}>
              <ScrollView
                bounces={false}
                // A browser keeps every touch that it may scroll with, and the sheet would get none.
                className={
                  contentHeight !== undefined && contentHeight < height
                    ? 'web:touch-none!'
                    : undefined
                }
                onScroll={({ nativeEvent }) => scrollY.set(nativeEvent.contentOffset.y)}
                onContentSizeChange={(_width, measured) =>
                  open && measured > 0 && setContentHeight(measured)
                }
              >
                <Question {...props} heading={heading} bottomInset={insets.bottom} />
              </ScrollView>
            </GestureDetector>
          </View>
        </Animated.View>
      </GestureDetector>
    </SheetWindow>
  )
}

function Question(props: CourseExitConfirmationProps & { bottomInset: number }) {
  const { title, completed, total, heading, note, continueLabel, bottomInset, onContinue, onExit } =
    props
  return (
    <View
      testID="course-exit-confirmation"
      style={[styles.content, { paddingBottom: COURSE_EXIT.bottom + bottomInset }]}
    >
      <Image source={COURSE_EXIT.artwork} fit="contain" style={styles.artwork} />
      <Text
        role="heading"
        typography="title"
        weight="bold"
        className="text-center text-ink"
        style={styles.heading}
      >
        {heading}
      </Text>
      <View style={styles.description}>
        <Text typography="label" weight="semibold" className="text-center">
          {title}
        </Text>
        <Text typography="detail" className="text-center text-ink-secondary">
          {t('已完成 {{done}} / {{total}}', { done: completed, total })}
        </Text>
        <Text typography="body" className="text-center text-ink-secondary">
          {note ?? t('退出后，本次学习进度不会保存，下次需要从头开始。')}
        </Text>
      </View>
      <View style={styles.actions}>
        <Answer
          testID="course-exit-continue"
          label={continueLabel ?? t('继续学习')}
          suggested
          onPress={onContinue}
        />
        <Answer testID="course-exit-confirm" label={t('确认退出')} onPress={onExit} />
      </View>
    </View>
  )
}

type AnswerProps = { testID: string; label: string; suggested?: boolean; onPress(): void }

function Answer({ label, suggested = false, ...pressable }: AnswerProps) {
  const look = suggested
    ? 'border-learning bg-action active:opacity-90'
    : 'border border-card-rim bg-canvas active:bg-fill'
  return (
    <Pressable
      role="button"
      {...pressable}
      className={cn('items-center justify-center px-4', look, 'border-b-4')}
      style={styles.answer}
    >
      <Text
        typography="label"
        weight={suggested ? 'bold' : 'semibold'}
        className={cn('text-center', suggested ? 'text-action-foreground' : 'text-ink')}
      >
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: COURSE_EXIT.side, paddingTop: COURSE_EXIT.top },
  artwork: { alignSelf: 'center', width: COURSE_EXIT.artworkSize, height: COURSE_EXIT.artworkSize },
  heading: { marginTop: COURSE_EXIT.titleGap },
  description: { marginTop: COURSE_EXIT.descriptionGap, gap: COURSE_EXIT.buttonGap },
  actions: { marginTop: COURSE_EXIT.actionGap, gap: COURSE_EXIT.buttonGap },
  answer: { minHeight: COURSE_EXIT.actionHeight, borderRadius: COURSE_EXIT.actionRadius },
})
