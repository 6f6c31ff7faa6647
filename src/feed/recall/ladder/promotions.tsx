import { useState } from 'react'
import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION as LADDER } from '@/learning/recall/memoryLadderMotion'
import type { MemoryStep } from '@/learning/recall/memoryTier'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { ChargingRing } from './ChargingRing'
import {
  describeTier,
  outcomeTone,
  SOLID_TIER,
  TABULAR_FIGURES,
  TOP_TIER,
  wayAhead,
  type LadderProps,
} from './ladderTexts'
import { ringSizeOf } from './SingleSubjectFoxRing'

type Replayable = { onReplay?: () => void }

/** A small ring with the tier beside it, for the corner of a page. */
export function MemoryTopLeftBadge({ tier, outcome, onReplay }: LadderProps & Replayable) {
  useTranslation()
  const title = badgeTitle({ tier, outcome })
  const { replayNonce, button } = useReplay(title, onReplay)
  const row = (
    <View className="flex-row items-center gap-1.5">
      <ChargingRing
        {...{ tier, outcome, replayNonce }}
        ring={ringSizeOf('topLeft')}
        sparkDistance={LADDER.topLeftSparkDistance}
        sparkSize={LADDER.topLeftSparkSize}
        closedGlow
      />
      <Text
        typography="caption"
        weight={outcome ? 'bold' : 'semibold'}
        numberOfLines={1}
        className={outcome ? outcomeTone(outcome) : 'text-ink-tertiary'}
        style={TABULAR_FIGURES}
      >
        {title}
      </Text>
    </View>
  )
  if (outcome) return <Pressable {...button}>{row}</Pressable>
  return (
    <View accessible role="img" aria-label={describeTier(tier)}>
      {row}
    </View>
  )
}

type MemoryPromotionRibbonProps = Replayable & { outcome: MemoryStep; compact?: boolean }

/** What an answer has done, at full size. */
export function MemoryPromotionRibbon({ outcome, compact, onReplay }: MemoryPromotionRibbonProps) {
  useTranslation()
  const { title, detail } = ribbonTexts(outcome)
  const { replayNonce, button } = useReplay(title, onReplay)
  return (
    <Pressable
      {...button}
      className={cn('flex-row items-center justify-center', compact ? 'gap-3' : 'gap-4 py-1')}
    >
      <ChargingRing
        {...{ outcome, replayNonce }}
        tier={outcome.toTier}
        ring={ringSizeOf(compact ? 'compact' : 'hero')}
        sparkDistance={compact ? LADDER.compactSparkDistance : LADDER.sparkDistance}
        closedGlow={outcome.kind === 'graduated'}
      />
      <View className="shrink gap-0.5">
        <Text
          typography={compact ? 'title' : 'subheading'}
          weight="bold"
          className={outcomeTone(outcome)}
          style={TABULAR_FIGURES}
        >
          {title}
        </Text>
        <Text
          typography={compact ? 'caption' : 'footnote'}
          weight="medium"
          className="text-ink-secondary"
        >
          {detail}
        </Text>
      </View>
    </Pressable>
  )
}

function useReplay(title: string, onReplay: (() => void) | undefined) {
  const [replayNonce, setReplayNonce] = useState(0)
  const button = {
    role: 'button',
    'aria-label': t('{{title}}，点击重播充能动效', { title }),
    onPress() {
      setReplayNonce((count) => count + 1)
      onReplay?.()
    },
  } as const
  return { replayNonce, button }
}

function badgeTitle({ tier, outcome }: LadderProps): string {
  if (outcome?.kind === 'graduated') return t('已掌握')
  if (outcome?.kind === 'relearn') return t('需再记')
  return `${outcome?.toTier ?? tier}/${TOP_TIER}`
}

function ribbonTexts(step: MemoryStep): { title: string; detail: string } {
  const { kind, toTier: tier, cueShift } = step
  if (kind === 'graduated') return { title: t('已掌握 ✓'), detail: t('4 次全过 · 永久收进已掌握') }
  if (kind === 'relearn') {
    const detail =
      cueShift === 'restore_subtitle' ? t('本轮末尾再考 · 已恢复字幕') : t('本轮末尾再考一次')
    return { title: t('再记一遍'), detail }
  }
  return {
    title:
      tier === SOLID_TIER
        ? t('快掌握了 · {{tier}}/4', { tier })
        : t('更牢了 · {{tier}}/4', { tier }),
    detail: t('再答对 {{count}} 次掌握 · {{days}} 天后见', wayAhead(step)),
  }
}
