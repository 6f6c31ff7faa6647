import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { CueFeedback } from '@/feed/pager/CueFeedback'
import { t, useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import { BrandIcon } from '@/ui/BrandIcon'
import { CourseAction } from '@/ui/CourseActionButton'
import { Hairline } from '@/ui/Hairline'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { ClosingHeadline } from './closing/ClosingHeadline'
import { ClosingPage } from './closing/ClosingPage'
import { CompletionMascotStage } from './closing/CompletionMascotStage'
import { MissedWords } from './closing/MissedWords'
import { LadderBar, OutcomeCard, OutcomeRow } from './closing/outcomeParts'
import { useCueOnce } from './closing/useCueOnce'

/** One word that was answered in the round. */
export type RecallRoundResult = {
  word: string
  reading: string
  meaning: string
  stepOutcome: { kind: 'graduated' | 'level_up' | 'relearn' }
}

/** The book's words by tier, after the round. */
export type RecallMilestoneBook = {
  bookTitle: string
  totalWords: number
  /** Off while the total is only a guess, which serves for the bar. */
  isTotalKnown?: boolean
  masteredBefore: number
  masteredAfter: number
  solidCount: number
  familiarCount: number
  initialCount: number
  /** In mastered words. */
  nextMilestone: number
}

export type RecallMilestoneCompletionProps = {
  results: readonly RecallRoundResult[]
  book: RecallMilestoneBook
  headerLeading?: ReactNode
  actionLabel?: string
  /** Off beside the selected page, and while the feed is hidden. */
  onScreen?: boolean
  /** A new one plays the whole entrance again. */
  replayNonce?: number
  onRestart: () => void
  onCueFeedback?: (cue: CueFeedback) => void
}

/** The last page of a round of review: what it has achieved, and what was missed. */
export function RecallMilestoneCompletion(props: RecallMilestoneCompletionProps) {
  useTranslation()
  const { results, book, replayNonce = 0, onCueFeedback } = props
  const ofKind = (kind: RecallRoundResult['stepOutcome']['kind']) =>
    results.filter(({ stepOutcome }) => stepOutcome.kind === kind)
  const graduated = ofKind('graduated').length
  const leveledUp = ofKind('level_up').length
  const missed = ofKind('relearn')
  const total = results.length
  const hasMastered = graduated > 0

  const runKey = [graduated, leveledUp, total, replayNonce].join(':')
  useCueOnce(runKey, () =>
    onCueFeedback?.({ sound: hasMastered ? 'perfect' : 'milestone', haptic: 'success' }),
  )

  return (
    <ClosingPage
      testID="recall-milestone-completion"
      entranceKey={runKey}
      confettiKey={String(replayNonce)}
      header={props.headerLeading}
      mascot={(size) => (
        <CompletionMascotStage
          mood={hasMastered ? 'milestone' : 'celebrate'}
          size={size}
          replayNonce={replayNonce}
          onScreen={props.onScreen}
          onPress={() => onCueFeedback?.({ sound: 'correct', haptic: 'success' })}
        />
      )}
      headline={
        <ClosingHeadline
          marker={
            <BrandIcon
              name="stat.spark"
              size={nativeVisualTokens.iconSize.expandTrigger}
              className={hasMastered ? 'text-known' : 'text-action'}
              aria-hidden
            />
          }
          eyebrow={t('本轮记忆推进')}
          figure={{
            prefix: graduated + leveledUp > 0 ? '+' : '',
            value: graduated || leveledUp || total,
            tone: hasMastered ? 'known' : 'action',
          }}
          figureType={MEMORY_LADDER_MOTION}
          unit={t(hasMastered ? '新掌握词' : leveledUp > 0 ? '阶梯晋级' : '本轮巩固')}
          subtitle={
            hasMastered
              ? t('{{leveledUp}} 词阶梯晋级 · 本轮巩固 {{total}} 词', { leveledUp, total })
              : t('本轮巩固 {{count}} 词 · 稳步迈向已掌握', { count: total })
          }
          replayNonce={replayNonce}
          figureTestID="recall-milestone-headline"
        />
      }
      card={
        <OutcomeCard
          testID="recall-milestone-card-1"
          radius={MEMORY_LADDER_MOTION.completionSheetRadius}
        >
          <BookMilestone {...book} />
          {missed.length > 0 && (
            <>
              <Hairline />
              <MissedWords
                key={replayNonce}
                words={missed}
                onToggle={() => onCueFeedback?.({ sound: 'choice', haptic: 'selection' })}
              />
            </>
          )}
        </OutcomeCard>
      }
      dock={
        <View testID="recall-milestone-dock" className="bg-sheet px-5 pb-7 pt-2">
          <CourseAction
            testID="recall-milestone-restart"
            label={props.actionLabel ?? t('继续看视频')}
            onPress={props.onRestart}
          />
        </View>
      }
    />
  )
}

function BookMilestone(book: RecallMilestoneBook) {
  const { masteredBefore, masteredAfter, totalWords, isTotalKnown = true, nextMilestone } = book
  const remaining = nextMilestone - masteredAfter
  return (
    <>
      <OutcomeRow
        isTitle
        label={book.bookTitle}
        value={`${masteredBefore} → ${masteredAfter} / ${isTotalKnown ? totalWords : '—'}`}
        tone="known"
      />
      <LadderBar
        counts={{
          mastered: masteredAfter,
          solid: book.solidCount,
          consolidating: book.familiarCount,
          fresh: book.initialCount,
        }}
        totalWords={totalWords}
      />
      <Hairline />
      <OutcomeRow
        label={t('下一里程碑 · {{count}} 词', { count: nextMilestone })}
        value={remaining > 0 ? t('还差 {{count}} 词', { count: remaining }) : t('已达成')}
      />
    </>
  )
}
