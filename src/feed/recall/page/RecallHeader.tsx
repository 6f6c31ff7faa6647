import { useState } from 'react'
import { View } from 'react-native'
import { ClipTargetHeader } from '@/feed/controls/ClipTargetHeader'
import { ClipTargetSlot } from '@/feed/pager/ClipTargetSlot'
import { FeedControls } from '@/feed/pager/FeedLayout'
import type { RecallItem } from '@/learning/recall/recallItem'
import { cn } from '@/ui/classNames'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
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
        {(view.exposed && page.revealedTargetHeader) || (
          <ClipTargetHeader
            target={page.item.task.surface}
            meaning={view.exposed ? meaningLine(page.item) : undefined}
            showInfo={false}
            speaking={page.wordSpeaking}
            onPress={view.isSettled && !view.exposed ? page.onReplayWord : undefined}
          />
        )}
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
  // A portrait clip fills the page, and may be of any colour.
  const needsGround = !useClipLightBackdrop()
  return (
    <View className={cn(needsGround && '-ml-2 rounded-full bg-sheet px-2')}>
      <MemorySignalHeaderMeter key={`${outcome?.kind}:${tier}`} {...{ tier, outcome, onPress }} />
    </View>
  )
}

function meaningLine({ task: { surface, meaning }, card }: RecallItem): string {
  const { reading } = card.identity
  return reading && reading !== surface ? `${reading} · ${meaning}` : meaning
}
