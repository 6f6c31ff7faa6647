import { useState, type ReactNode } from 'react'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { LearningGrowthSnapshot } from '@/learning/growth/LearningGrowthSnapshot'
import type { LearningDay } from '@/learning/progress/learningDay'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { Card } from '../Card'
import { Heatmap } from './Heatmap'
import { MetricCardHeader } from './MetricCardHeader'

type FootprintSummaryCardProps = { growth: LearningGrowthSnapshot; weeklyChart?: ReactNode }

export function FootprintSummaryCard({ growth, weeklyChart }: FootprintSummaryCardProps) {
  useTranslation()
  const [mode, setMode] = useState<'heatmap' | 'week'>('heatmap')
  const [selected, select] = useState<LearningDay | null>(null)
  return (
    <Card>
      <MetricCardHeader
        icon="stat.spark"
        title={t('足迹')}
        accentClass="text-action-text"
        trailing={
          <View role="tablist" className="-my-3 -mr-2 flex-row">
            <ModeTab
              label={t('12周')}
              selected={mode === 'heatmap'}
              onPress={() => setMode('heatmap')}
            />
            <ModeTab label={t('本周')} selected={mode === 'week'} onPress={() => setMode('week')} />
          </View>
        }
      />
      {mode === 'week' ? (
        weeklyChart
      ) : (
        <Heatmap growth={growth} selected={selected} onSelect={select} />
      )}
    </Card>
  )
}

type ModeTabProps = { label: string; selected: boolean; onPress: () => void }

const ModeTab = ({ label, selected, onPress }: ModeTabProps) => (
  <Control role="tab" aria-selected={selected} onPress={onPress} className="px-2 py-3">
    <Text
      typography="caption"
      weight={selected ? 'semibold' : 'regular'}
      className={selected ? 'text-ink' : 'text-ink-tertiary'}
    >
      {label}
    </Text>
  </Control>
)
