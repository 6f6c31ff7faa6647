import { View } from 'react-native'
import { formatNumber, t } from '@/i18n/translator'
import type { MemoryCounts } from '@/learning/growth/LearningGrowthPayload'
import type { LearningGrowthSnapshot } from '@/learning/growth/LearningGrowthSnapshot'
import { AppButton } from '@/ui/AppButton'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { Card } from '../Card'
import { Metric } from './Metric'
import { MetricCardHeader } from './MetricCardHeader'
import { PureSparkline } from './PureSparkline'

type MemorySummaryCardProps = {
  growth: LearningGrowthSnapshot
  onOpenForecast: () => void
  onStartLearning?: () => void
}

const TIERS = [
  { tier: 'mastered', label: () => t('已掌握'), color: 'bg-memory-mastered' },
  { tier: 'solid', label: () => t('稳固'), color: 'bg-memory-solid' },
  { tier: 'consolidating', label: () => t('巩固'), color: 'bg-memory-consolidating' },
  { tier: 'fresh', label: () => t('初识'), color: 'bg-memory-fresh' },
] as const

export function MemorySummaryCard(props: MemorySummaryCardProps) {
  const { growth, onOpenForecast, onStartLearning } = props
  const { totalTrackedWords: count, memory } = growth
  return (
    <Card>
      <MetricCardHeader
        icon="tab.vocab"
        title={t('词汇')}
        accentClass="text-action-text"
        trailing={<ForecastLink count={growth.forecastTotal7d} onPress={onOpenForecast} />}
      />
      <Metric
        size="hero"
        value={formatNumber(count)}
        unit={t('词', { count })}
        gain={growth.vocabAdded30d}
      />
      {count === 0 && onStartLearning && (
        <AppButton onPress={onStartLearning}>{t('开始学习')}</AppButton>
      )}
      {count > 0 && (
        <>
          <PureSparkline points={growth.vocabTrend} />
          <TierBar memory={memory} />
          <TierLegend memory={memory} />
        </>
      )}
    </Card>
  )
}

const ForecastLink = ({ count, onPress }: { count: number; onPress: () => void }) => (
  <Control onPress={onPress} className="-my-3 -mr-1 flex-row items-center gap-0.5 py-3 pl-3">
    <Text typography="caption" className="text-ink-tertiary tabular-nums">
      {count > 0 ? t('待复 {{count}}', { count }) : t('预报')}
    </Text>
    <BrandIcon
      name="nav.chevron-right"
      size={nativeVisualTokens.settingsCell.accessoryIconSize}
      className="text-ink-quaternary"
      aria-hidden
    />
  </Control>
)

const TierBar = ({ memory }: { memory: MemoryCounts }) => (
  <View
    testID="memory-tiers"
    className="flex-row overflow-hidden rounded-full bg-fill"
    style={{ height: nativeVisualTokens.growthDashboard.segmentBarHeight }}
  >
    {TIERS.filter(({ tier }) => memory[tier] > 0).map(({ tier, color }) => (
      <View key={tier} className={color} style={{ flexGrow: memory[tier] }} />
    ))}
  </View>
)

const TierLegend = ({ memory }: { memory: MemoryCounts }) => (
  <View className="flex-row">
    {TIERS.map(({ tier, label, color }) => (
      <View key={tier} accessible className="flex-1 gap-0.5">
        <View className="flex-row items-center gap-1">
          <View className={cn('size-1.5 rounded-full', color)} />
          <Text typography="micro" numberOfLines={1} className="shrink text-ink-tertiary">
            {label()}
          </Text>
        </View>
        <Text typography="body" weight="semibold" className="pl-2.5 tabular-nums">
          {formatNumber(memory[tier])}
        </Text>
      </View>
    ))}
  </View>
)
