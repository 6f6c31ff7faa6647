// What the cards of the closing pages are made of.
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'

export function OutcomeCard(props: { testID: string; radius: number; children: ReactNode }) {
  return (
    <View
      testID={props.testID}
      className="gap-3 border border-card-rim bg-canvas p-4"
      style={{ borderRadius: props.radius }}
    >
      {props.children}
    </View>
  )
}

type OutcomeRowProps = {
  label: string
  value: string
  /** The card's first row. */
  isTitle?: boolean
  tone?: keyof typeof TONES
}

const TONES = { action: 'text-action-text', known: 'text-known-text', ink: 'text-ink' }

export function OutcomeRow({ label, value, isTitle = false, tone = 'action' }: OutcomeRowProps) {
  return (
    <View className="flex-row items-baseline justify-between gap-3">
      <Text
        typography={isTitle ? 'detail' : 'footnote'}
        weight={isTitle ? 'bold' : 'regular'}
        className={cn('flex-1', !isTitle && 'text-ink-secondary')}
      >
        {label}
      </Text>
      <Text
        typography="footnote"
        weight="semibold"
        className={cn('max-w-2/3 text-right tabular-nums', TONES[tone])}
      >
        {value}
      </Text>
    </View>
  )
}

const TIERS = [
  { tier: 'mastered', label: '已掌握', color: 'bg-memory-mastered' },
  { tier: 'solid', label: '稳固', color: 'bg-memory-solid' },
  { tier: 'consolidating', label: '巩固', color: 'bg-memory-consolidating' },
  { tier: 'fresh', label: '初识', color: 'bg-memory-fresh' },
] as const

type LadderBarProps = {
  counts: Record<(typeof TIERS)[number]['tier'], number>
  totalWords: number
  /** How many of the fresh words have just come in. */
  newlyFresh?: number
}

/** A book's words by how well they are known, with a legend. */
export function LadderBar({ counts, totalWords, newlyFresh = 0 }: LadderBarProps) {
  const learned = TIERS.reduce((sum, { tier }) => sum + counts[tier], 0)
  return (
    <>
      <View
        className="flex-row overflow-hidden rounded-full bg-fill"
        style={{ height: LAYOUT.progressBarHeight }}
      >
        {TIERS.filter(({ tier }) => counts[tier] > 0).map(({ tier, color }) => (
          <View key={tier} className={color} style={{ flexGrow: counts[tier] }} />
        ))}
        <View style={{ flexGrow: Math.max(0, totalWords - learned) }} />
      </View>
      <View className="flex-row">
        {TIERS.map(({ tier, label, color }) => (
          <View key={tier} className="flex-1 gap-0.5">
            <View className="flex-row items-center gap-1">
              <View className={cn('size-1.5 rounded-full', color)} />
              <Text typography="micro" className="text-ink-tertiary">
                {t(label)}
              </Text>
            </View>
            <Text typography="footnote" weight="semibold" className="pl-2.5 tabular-nums">
              {counts[tier]}
              {tier === 'fresh' && newlyFresh > 0 && ` (+${newlyFresh})`}
            </Text>
          </View>
        ))}
      </View>
    </>
  )
}
