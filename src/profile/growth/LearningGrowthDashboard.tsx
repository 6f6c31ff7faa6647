import { useState, type ReactNode } from 'react'
import { View } from 'react-native'
import { useTranslation } from '@/i18n/translator'
import type { LearningGrowthSnapshot } from '@/learning/growth/LearningGrowthSnapshot'
import { FootprintSummaryCard } from './FootprintSummaryCard'
import { ForecastDetailModal } from './ForecastDetailModal'
import { MemorySummaryCard } from './MemorySummaryCard'
import { SummaryTilesRow } from './SummaryTilesRow'
import { WordbookProgressCard } from './WordbookProgressCard'

export type LearningGrowthDashboardProps = {
  growth: LearningGrowthSnapshot
  /** What the footprint card shows for this week. */
  weeklyChart?: ReactNode
  onStartLearning?: () => void
}

export function LearningGrowthDashboard(props: LearningGrowthDashboardProps) {
  useTranslation()
  const { growth, weeklyChart, onStartLearning } = props
  const [showsForecast, setShowsForecast] = useState(false)
  return (
    <View className="gap-stack">
      <MemorySummaryCard
        growth={growth}
        onOpenForecast={() => setShowsForecast(true)}
        onStartLearning={onStartLearning}
      />
      <WordbookProgressCard growth={growth} />
      <FootprintSummaryCard growth={growth} weeklyChart={weeklyChart} />
      <SummaryTilesRow growth={growth} />
      <ForecastDetailModal
        visible={showsForecast}
        forecast={growth.forecast}
        total7d={growth.forecastTotal7d}
        peakDay={growth.forecastPeakDay}
        onClose={() => setShowsForecast(false)}
      />
    </View>
  )
}
