import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { ForecastDay } from '@/learning/growth/LearningGrowthSnapshot'
import { cn } from '@/ui/classNames'
import { ModalPanel } from '@/ui/ModalPanel'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { narrowWeekday } from '../formatDay'

type ForecastDetailModalProps = {
  visible: boolean
  forecast: readonly ForecastDay[]
  total7d: number
  peakDay: ForecastDay | null
  onClose: () => void
}

const { forecastPlotHeight, minimumBarHeight } = nativeVisualTokens.growthDashboard

const LOOKS = {
  today: { weight: 'bold', ink: 'text-action-text', bar: 'bg-action' },
  peak: { weight: 'bold', ink: 'text-ink', bar: 'bg-heatmap-l3' },
  plain: { weight: 'regular', ink: 'text-ink-tertiary', bar: 'bg-activity-history' },
} as const

export function ForecastDetailModal(props: ForecastDetailModalProps) {
  useTranslation()
  const { visible, forecast, total7d, peakDay, onClose } = props
  const most = Math.max(1, ...forecast.map(({ dueCount }) => dueCount))
  return (
    <ModalPanel
      visible={visible}
      title={t('未来 7 天复习预报')}
      description={
        total7d > 0
          ? t('未来 7 天共待复 {{count}} 词', { count: total7d })
          : t('未来 7 天暂无到期复习')
      }
      onClose={onClose}
    >
      <View className="flex-row items-end rounded-group bg-canvas px-2 py-4">
        {forecast.map((day) => (
          <Column
            key={day.day}
            {...day}
            most={most}
            isPeak={day.day === peakDay?.day && day.dueCount > 0}
          />
        ))}
      </View>
    </ModalPanel>
  )
}

type ColumnProps = ForecastDay & { most: number; isPeak: boolean }

function Column({ day, dueCount, isToday, most, isPeak }: ColumnProps) {
  const { weight, ink, bar } = isToday ? LOOKS.today : LOOKS[isPeak ? 'peak' : 'plain']
  const height = Math.max(minimumBarHeight, Math.round((dueCount / most) * forecastPlotHeight))
  return (
    <View accessible className="flex-1 items-center gap-1.5">
      <Text typography="micro" weight={weight} className={cn('tabular-nums', ink)}>
        {dueCount > 0 ? dueCount : '—'}
      </Text>
      <View className="justify-end" style={{ height: forecastPlotHeight }}>
        <View
          testID="forecast-bar"
          className={cn('w-6 rounded-t-tag', dueCount > 0 ? bar : 'bg-fill')}
          style={{ height }}
        />
      </View>
      <Text
        typography="caption"
        weight={isToday ? 'bold' : 'regular'}
        className={isToday ? 'text-ink' : 'text-ink-tertiary'}
      >
        {isToday ? t('今') : narrowWeekday(day)}
      </Text>
    </View>
  )
}
