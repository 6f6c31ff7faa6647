import { useState } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { StreakCelebration } from '@/learning/streak/projectStreakCelebration'
import { AppButton } from '@/ui/AppButton'
import { BottomSheet } from '@/ui/bottom-sheet/BottomSheet'
import { BrandIcon } from '@/ui/BrandIcon'
import { SheetHandle } from '@/ui/SheetHandle'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { streakCelebrationCopy } from './streakCelebrationCopy'
import { StreakFire } from './StreakFire'
import { Week } from './Week'

export type StreakFeedbackProps = {
  data: StreakCelebration | null
  visible: boolean
  reviewAvailable: boolean
  onClose: () => void
  /** With it, the sheet also invites to the day's review. */
  onReview?: () => void
}

export const STREAK_FEEDBACK = { artSize: 200 } as const

/** On a short screen the fire gives way, so that the buttons are seen without scrolling. */
const ROOM_BESIDE_ART = 570
const MIN_ART_SIZE = 72

export function StreakFeedback({ data, visible, ...actions }: StreakFeedbackProps) {
  useTranslation()
  // The feed forgets the celebration at once, and the sheet still has to slide away with it.
  const [held, hold] = useState(data)
  if (data && data !== held) hold(data)
  const room = useWindowDimensions().height - ROOM_BESIDE_ART
  const artSize = Math.min(STREAK_FEEDBACK.artSize, Math.max(MIN_ART_SIZE, room))
  if (!held) return null

  const { streak, weekStart } = held
  const { title, message, action } = streakCelebrationCopy(held)
  return (
    <BottomSheet
      label={title}
      testID="streak-feedback"
      isOpen={visible && data !== null}
      onRequestClose={actions.onClose}
    >
      <View className="gap-4 px-5 pt-2.5 pb-4">
        <SheetHandle />
        <View className="items-center gap-1">
          <StreakFire key={streak.today} size={artSize} animate={visible} />
          <Text typography="heading" weight="bold" className="text-action-text tabular-nums">
            {t('{{count}} 天', { count: streak.current })}
          </Text>
          <Text typography="heading" weight="bold" role="heading" className="text-center">
            {title}
          </Text>
          {message && (
            <Text typography="body" className="text-center text-ink-secondary">
              {message}
            </Text>
          )}
        </View>
        <View className="rounded-group bg-sheet px-2 py-3">
          <Week data={streak} start={weekStart} />
        </View>
        <Actions {...actions} label={action} />
        <AppButton
          isIconOnly
          variant="ghost"
          accessibilityLabel={t('关闭')}
          onPress={actions.onClose}
          className="absolute top-3 right-3"
        >
          <BrandIcon
            name="nav.close"
            size={nativeVisualTokens.iconSize.ui}
            className="text-ink-secondary"
            aria-hidden
          />
        </AppButton>
      </View>
    </BottomSheet>
  )
}

type ActionsProps = Omit<StreakFeedbackProps, 'data' | 'visible'> & { label: string }

const Actions = ({ label, reviewAvailable, onReview, onClose }: ActionsProps) => (
  <View className="gap-2">
    {onReview && (
      <>
        <Text typography="detail" className="text-center text-ink-secondary">
          {t('今日目标已完成')}
        </Text>
        <AppButton size="lg" isDisabled={!reviewAvailable} onPress={onReview}>
          {t('开始复习')}
        </AppButton>
      </>
    )}
    <AppButton size="lg" variant={onReview ? 'ghost' : 'primary'} onPress={onClose}>
      {onReview ? t('继续观看') : label}
    </AppButton>
  </View>
)
