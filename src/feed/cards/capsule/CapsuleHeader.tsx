import { memo } from 'react'
import { Animated, Pressable, StyleSheet } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import type { FeedTransition } from '../FeedTaskCapsule'
import { timeTo, useAnimatedNumber } from '../motion'
import { wordCount } from './dayPlanTexts'
import { MicroProgressRing } from './MicroProgressRing'
import { RollingDigit } from './RollingDigit'
import type { TaskProgress } from './taskProgress'

type CapsuleHeaderProps = TaskProgress & {
  label?: string
  transition: FeedTransition | null
  animate: boolean
  isOpen: boolean
  onPress: () => void
}

const { clipActionBar, motion, iconSize } = nativeVisualTokens

export const CapsuleHeader = memo(function CapsuleHeader(props: CapsuleHeaderProps) {
  useTranslation()
  const { label, transition, animate, isOpen, onPress, ...progress } = props
  const { status, current, total, remaining } = progress
  const reduced = useReducedMotion({ assumed: false })
  const scale = useAnimatedNumber(1)
  const scaleTo = (value: number) =>
    timeTo(scale, value, { duration: reduced ? 0 : motion.offerSelectionMs }).start()

  const word = leadingWord(progress, Boolean(label))
  const count = status === 'over' ? current : remaining
  const hasCount = status === 'under way' || status === 'over'
  const spoken = [label, word, hasCount && wordCount(count)].filter(Boolean).join(' ')
  const quiet = current <= 0 ? 'text-ink-tertiary' : 'text-ink-secondary'
  const isOpenEnded = status === 'under way' || status === 'unknown'
  const chevron = isOpenEnded ? 'text-ink-tertiary' : 'text-known'
  return (
    <Pressable
      testID="feed-task-capsule"
      role="button"
      aria-label={spoken}
      aria-expanded={isOpen}
      hitSlop={clipActionBar.headerMoreHitSlop}
      onPressIn={() => scaleTo(clipActionBar.pressedScale)}
      onPressOut={() => scaleTo(1)}
      onPress={onPress}
      className="max-w-full rounded-full"
    >
      <Animated.View style={[styles.row, { transform: [{ scale }] }]}>
        <MicroProgressRing
          current={current}
          total={total}
          transition={transition}
          active={isOpen}
          animate={animate}
        />
        {label ? (
          <>
            <Text
              typography="caption"
              weight="medium"
              numberOfLines={1}
              className={cn('ml-0.5 shrink', quiet)}
            >
              {label}
            </Text>
            <Text typography="caption" className="text-ink-quaternary">
              ·
            </Text>
          </>
        ) : null}
        <Count {...progress} word={word} transition={transition} animate={animate} />
        <BrandIcon
          name={isOpen ? 'nav.chevron-up' : 'nav.chevron-down'}
          size={iconSize.whisperIcon}
          className={isOpen ? 'text-action' : chevron}
          aria-hidden
        />
      </Animated.View>
    </Pressable>
  )
})

type CountProps = TaskProgress &
  Pick<CapsuleHeaderProps, 'transition' | 'animate'> & { word: string }

function Count({ word, status, current, remaining, transition, animate }: CountProps) {
  if (status === 'reached' || status === 'out of words') {
    return (
      <Text typography="caption" weight="semibold" className="text-known-text">
        {word}
      </Text>
    )
  }
  if (status === 'unknown') {
    return (
      <Text typography="caption" className="text-ink-tertiary">
        {word}
      </Text>
    )
  }
  const over = status === 'over'
  const count = over ? current : remaining
  const idle = current <= 0
  const look = {
    typography: 'caption',
    weight: idle ? 'regular' : 'medium',
    numberOfLines: 1,
    className: cn(
      'shrink-0',
      over ? 'text-known-text' : idle ? 'text-ink-tertiary' : 'text-ink-secondary',
    ),
  } as const
  return (
    <>
      <Text {...look}>{word}</Text>
      <RollingDigit
        value={count}
        previousValue={
          animate
            ? transition && (over ? transition.from : remaining + current - transition.from)
            : null
        }
        transitionSeq={transition?.seq ?? 0}
        direction={over ? 'up' : 'down'}
        tone={over ? 'known' : remaining === 1 ? 'urgent' : idle ? 'muted' : 'normal'}
      />
      <Text {...look}>{t('词', { count })}</Text>
    </>
  )
}

/** Shorter after a label, which takes room of its own. */
function leadingWord({ status, subject }: TaskProgress, labelled: boolean): string {
  if (status === 'unknown') return labelled ? '—' : t('今日计划')
  if (status === 'under way') return t(labelled ? '剩' : '今日剩')
  if (subject === 'review') return t(status === 'over' ? '已复习' : '已清零')
  if (status === 'over') return t(labelled ? '已刷' : '今日已刷')
  if (subject === 'lesson' || status === 'out of words') return t('已刷完')
  return t(labelled ? '今日达标' : '今日已达标')
}

const styles = StyleSheet.create({
  row: { height: 28, flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 8 },
})
