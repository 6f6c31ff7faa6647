/*
 * Shows two cards of equal width side by side, one for completed lessons and one for watched
 * clips, both made of the same header and a metric of tile size. Only the lessons have a gain to
 * show.
 */
import { View } from 'react-native'
import { formatNumber, t } from '@/i18n/translator'
import type { LearningGrowthSnapshot } from '@/learning/growth/LearningGrowthSnapshot'
import { Card } from '../Card'
import { Metric } from './Metric'
import { MetricCardHeader } from './MetricCardHeader'

export function SummaryTilesRow({ growth }: { growth: LearningGrowthSnapshot }) {
  // If lessons30d is undefined or 0, Metric leaves the plus figure out.
  const { completedLessons, lessons30d, watchedClips } = growth
  return (
    <View className="flex-row gap-stack">
      <Card className="flex-1">
        <MetricCardHeader icon="course.theory" title={t('课程')} accentClass="text-ink-secondary" />
        <Metric
          size="tile"
          value={completedLessons}
          unit={t('节', { count: completedLessons })}
          gain={lessons30d}
        />
      </Card>
      <Card className="flex-1">
        <MetricCardHeader
          icon="media.play-circle"
          title={t('原句')}
          accentClass="text-ink-secondary"
        />
        <Metric
          size="tile"
          value={formatNumber(watchedClips)}
          unit={t('句', { count: watchedClips })}
        />
      </Card>
    </View>
  )
}
