/*
 * Shows the streak's own page: the current count, the calendar and the longest run. Exactly one of
 * three states is drawn: the data if there is any, else a retry button after an error, else the
 * indicator. Data therefore stays on show when a later load fails. The first data shown is also
 * reported.
 */
import { useEffect, useRef } from 'react'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import { captureProduct } from '@/lib/reporting/productEvents'
import { AppButton } from '@/ui/AppButton'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { Text } from '@/ui/Text'
import { Card } from '../Card'
import { StreakCalendar } from './StreakCalendar'
import { StreakFire } from './StreakFire'

export type StreakDetailProps = {
  data: StreakProjection | null
  error: boolean
  onBack: () => void
  onRetry: () => void
}

const FIRE_SIZE = 96

export function StreakDetail({ data, error, onBack, onRetry }: StreakDetailProps) {
  useTranslation()
  useViewReport(data)
  return (
    <SettingsPage title={t('连续学习')} backLabel={t('返回')} onBack={onBack}>
      {data && <Streak data={data} />}
      {!data && error && (
        <AppButton variant="ghost" onPress={onRetry}>
          {t('读取失败，点击重试')}
        </AppButton>
      )}
      <AwaitingIndicator active={!data && !error} />
    </SettingsPage>
  )
}

/**
 * Whether today is done is decided by looking for `data.today` in `data.days`, not by the count.
 */
const Streak = ({ data }: { data: StreakProjection }) => (
  <View className="gap-stack">
    <View className="items-center gap-1 pb-3">
      <StreakFire size={FIRE_SIZE} />
      <Text typography="display" weight="bold" className="tabular-nums">
        {t('{{count}} 天', { count: data.current })}
      </Text>
      <Text typography="detail" className="text-center text-ink-secondary">
        {data.days.includes(data.today)
          ? t('今天已完成，明天继续')
          : t('达成每日学习目标，延续你的记录')}
      </Text>
    </View>
    <StreakCalendar data={data} />
    <Card className="flex-row items-center justify-between">
      <Text typography="body">{t('最长连续学习')}</Text>
      <Text typography="title" weight="bold" className="tabular-nums">
        {t('{{count}} 天', { count: data.longest })}
      </Text>
    </Card>
    <Text typography="footnote" className="px-card text-center text-ink-tertiary">
      {t('每天达成学习目标即可点亮，凌晨 4 点刷新学习日。')}
    </Text>
  </View>
)

/** Once for each opening of the page, with the first count that it shows. */
function useViewReport(data: StreakProjection | null): void {
  // A ref lasts as long as the page is mounted, and changing it causes no render.
  const reported = useRef(false)
  useEffect(() => {
    // Waits for the first data. If null is followed by a count of 5 and later 6, only 5 is
    // reported. A count of 0 is reported too, since the test is on `data` itself.
    if (!data || reported.current) return
    reported.current = true
    captureProduct('streak_viewed', { days: data.current })
  }, [data])
}
