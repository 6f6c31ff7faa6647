import type { ReactNode } from 'react'
import { View } from 'react-native'
import { MEMORY_LADDER_TIERS, predictMemoryStep } from '@/learning/recall/memoryTier'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import {
  MemoryLabeledTrackMeter,
  MemoryLadderDots,
  MemoryMasteryRuleTip,
  MemorySignalHeaderMeter,
  MemoryWordAttachedCue,
} from './meters'
import { MemoryPromotionRibbon, MemoryTopLeftBadge } from './promotions'

const TIERS = [0, ...MEMORY_LADDER_TIERS] as const
const OUTCOMES = [
  predictMemoryStep(1, 'passed'),
  predictMemoryStep(2, 'passed'),
  predictMemoryStep(3, 'passed'),
  predictMemoryStep(3, 'failed'),
]

const row = <Item,>(items: readonly Item[], draw: (item: Item) => ReactNode) => (
  <View className="flex-row flex-wrap items-center gap-4">
    {items.map((item, index) => (
      <View key={index} className="max-w-full">
        {draw(item)}
      </View>
    ))}
  </View>
)

const tiersAndOutcomes = (Widget: typeof MemoryLabeledTrackMeter) => ({
  tiers: () => row(TIERS, (tier) => <Widget tier={tier} />),
  outcomes: () => row(OUTCOMES, (step) => <Widget tier={step.fromTier} outcome={step} />),
})

export const headerMeterStates: ComponentStates = {
  name: 'MemorySignalHeaderMeter',
  states: {
    ...tiersAndOutcomes(MemorySignalHeaderMeter),
    'its rule': () => <MemoryMasteryRuleTip onDismiss={() => {}} />,
  },
}

export const trackMeterStates: ComponentStates = {
  name: 'MemoryLabeledTrackMeter',
  states: {
    ...tiersAndOutcomes(MemoryLabeledTrackMeter),
    'attached to a word': () => row(TIERS, (tier) => <MemoryWordAttachedCue tier={tier} />),
  },
}

export const ladderDotsStates: ComponentStates = {
  name: 'MemoryLadderDots',
  states: {
    tiers: () => row(TIERS, (tier) => <MemoryLadderDots tier={tier} />),
    compact: () => row(TIERS, (tier) => <MemoryLadderDots tier={tier} compact />),
  },
}

export const badgeStates: ComponentStates = {
  name: 'MemoryTopLeftBadge',
  states: tiersAndOutcomes(MemoryTopLeftBadge),
}

export const ribbonStates: ComponentStates = {
  name: 'MemoryPromotionRibbon',
  states: {
    outcomes: () => row(OUTCOMES, (step) => <MemoryPromotionRibbon outcome={step} />),
    compact: () => row(OUTCOMES, (step) => <MemoryPromotionRibbon outcome={step} compact />),
  },
}
