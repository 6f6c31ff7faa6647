/*
 * Shows the current streak and its week on a card that can be pressed, and a locked variant for
 * guests. Both draw the same CardFace and differ in what wraps it. CardFace picks its text in a
 * fixed order: the count if there is data, then the error, then the plain title.
 */
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { LearningDay } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import { Blurred } from '@/platform/blur'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { StreakFire } from './StreakFire'
import { Week } from './Week'

export type StreakCardProps = {
  data: StreakProjection | null
  /**
   * Counts as true when left out, so a card with neither data nor an error shows the indicator.
   */
  loading?: boolean
  error: boolean
  weekStart?: LearningDay
  onPress: () => void
  onRetry: () => void
}

const FIRE_SIZE = 36

export function StreakCard({ onPress, onRetry, ...face }: StreakCardProps) {
  useTranslation()
  // After an error a press retries, even while data is still on show.
  return (
    <Control aria-label={t('连续学习')} onPress={face.error ? onRetry : onPress}>
      <CardFace {...face} />
    </Control>
  )
}

/** For guests: an empty card behind frosted glass, and the way to an account. */
export function LockedStreakCard({ onSignIn }: { onSignIn: () => void }) {
  useTranslation()
  // The Control comes last so that it lies over the blurred face and takes the presses; the face
  // itself is kept from touch and screen readers. `loading={false}` is needed, since without data
  // the default would show the indicator.
  return (
    <View className="overflow-hidden rounded-group bg-sheet">
      <View aria-hidden className="pointer-events-none">
        <Blurred intensity={nativeVisualTokens.material.protectedContentBlur}>
          <CardFace data={null} loading={false} error={false} />
        </Blurred>
      </View>
      <Control
        aria-label={[t('连续学习'), t('登录或注册')].join(t('，'))}
        onPress={onSignIn}
        className="absolute inset-0 flex-row items-center justify-between px-card"
      >
        <Text weight="semibold">{t('连续学习')}</Text>
        <Text typography="detail" weight="semibold" className="text-action-text">
          {t('登录或注册')} ›
        </Text>
      </Control>
    </View>
  )
}

function CardFace(props: Omit<StreakCardProps, 'onPress' | 'onRetry'>) {
  const { data, loading = true, error, weekStart } = props
  const withoutData = error ? t('读取失败，点击重试') : t('连续学习')
  return (
    <View className="gap-3 overflow-hidden rounded-group bg-sheet p-card">
      <View className="flex-row items-center gap-2">
        <StreakFire size={FIRE_SIZE} />
        <Text weight="semibold" className="flex-1">
          {data ? t('连续学习 {{count}} 天', { count: data.current }) : withoutData}
        </Text>
        <Text typography="subheading" className="text-ink-tertiary">
          ›
        </Text>
      </View>
      {data && <Week data={data} start={weekStart} />}
      <AwaitingIndicator active={loading && !data && !error} />
    </View>
  )
}
