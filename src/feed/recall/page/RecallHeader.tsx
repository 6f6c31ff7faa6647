import { useState } from 'react'
import { View } from 'react-native'
import { ClipTargetHeader } from '@/feed/controls/ClipTargetHeader'
import { ClipTargetSlot } from '@/feed/pager/ClipTargetSlot'
import { FeedControls } from '@/feed/pager/FeedLayout'
import type { RecallItem } from '@/learning/recall/recallItem'
import { MemoryMasteryRuleTip, MemorySignalHeaderMeter } from '../ladder/meters'
import type { RecallPartProps } from './useRecallPage'

/** The word that is asked for, and how far up the ladder it stands. */
export function RecallHeader({ page, view }: RecallPartProps) {
  const [showsRule, setShowsRule] = useState(false)
  return (
    <FeedControls>
      <ClipTargetSlot
        leading={page.headerLeading}
        leftAccessory={<Meter view={view} onPress={() => setShowsRule(!showsRule)} />}
      >
        {/* Says the meaning when it appears. */}
        <View aria-live="polite" className="pointer-events-box-none w-full items-center">
          {(view.exposed && page.revealedTargetHeader) || (
            <ClipTargetHeader
              target={page.item.task.surface}
              meaning={view.exposed ? meaningLine(page.item) : undefined}
              showInfo={false}
              speaking={page.wordSpeaking}
              onPress={view.isSettled && !view.exposed ? page.onReplayWord : undefined}
            />
          )}
        </View>
      </ClipTargetSlot>
      {showsRule && view.isSettled && (
        <MemoryMasteryRuleTip onDismiss={() => setShowsRule(false)} />
      )}
    </FeedControls>
  )
}

function Meter({ view, onPress }: Pick<RecallPartProps, 'view'> & { onPress: () => void }) {
  const { isExtra, step } = view
  const tier = (isExtra && step?.toTier) || view.tier
  const outcome = isExtra ? null : step
  return (
    <MemorySignalHeaderMeter key={`${outcome?.kind}:${tier}`} {...{ tier, outcome, onPress }} />
  )
}

function meaningLine({ task: { surface, meaning }, card }: RecallItem): string {
  const { reading } = card.identity
  return reading && reading !== surface ? `${reading} · ${meaning}` : meaning
}
