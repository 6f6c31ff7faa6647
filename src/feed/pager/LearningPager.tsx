import type { ReactNode } from 'react'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { ClipAwaitingCanvas } from './ClipAwaitingCanvas'
import { FeedFrame } from './FeedFrame'
import { FeedControls, FeedLayoutProvider } from './FeedLayout'
import { FeedPages } from './FeedPages'
import type { FeedPagesProps } from './FeedPages'
import { GoalProgressFeedback } from './GoalProgressFeedback'
import type { GoalProgressFeedbackProps } from './GoalProgressFeedback'
import { RetryNotice } from './RetryNotice'
import { SpokenWordProvider } from './SpokenWord'

export type LearningPagerProps = FeedPagesProps & {
  /** Nothing but a skeleton is shown. */
  opening?: boolean
  openingError?: string
  onRetryOpen?: () => void
  /** Back to the feed, when the opening has failed. */
  onGiveUpOpening?: () => void
  /** With a `progress`, reaching the day's goal is celebrated. */
  goalProgress?: Omit<GoalProgressFeedbackProps, 'active'> & { progress?: unknown }
  /** The owner's notices, over the pages. */
  feedback?: ReactNode
  /** What lies behind the pages. */
  pageUnderlay?: ReactNode
}

/**
 * The frame of every feed: up and down between groups, sideways inside one. It holds no selection:
 * it reports the learner's moves, and its owner answers with a new `selectedId`.
 */
export function LearningPager(props: LearningPagerProps) {
  return (
    <FeedLayoutProvider>
      <SpokenWordProvider>
        <FeedFrame>{props.opening ? <Opening {...props} /> : <OpenFeed {...props} />}</FeedFrame>
      </SpokenWordProvider>
    </FeedLayoutProvider>
  )
}

function Opening(props: LearningPagerProps) {
  useTranslation()
  const { enabled, openingError, onRetryOpen, onGiveUpOpening } = props
  return (
    <View testID="feed-opening" className="flex-1">
      <ClipAwaitingCanvas active={enabled && !openingError} />
      {!!openingError && (
        <View className="absolute right-0 bottom-0 left-0 gap-2 p-4">
          <RetryNotice message={openingError} onRetry={onRetryOpen} />
          {onGiveUpOpening && (
            <AppButton variant="secondary" onPress={onGiveUpOpening}>
              {t('继续看视频')}
            </AppButton>
          )}
        </View>
      )}
    </View>
  )
}

const STILL_SKELETON = <ClipAwaitingCanvas active={false} />

function OpenFeed({ pageUnderlay, goalProgress, feedback, ...pages }: LearningPagerProps) {
  const { enabled, selectedId, emptyPage, moreStatus } = pages
  const celebrates = goalProgress?.progress != null && selectedId !== emptyPage?.id && enabled
  return (
    <>
      <View
        testID="pager-loading-underlay"
        className="absolute inset-0"
        style={{ pointerEvents: 'none' }}
        aria-hidden
      >
        {pageUnderlay ?? STILL_SKELETON}
      </View>
      <FeedPages {...pages} />
      {celebrates && (
        <View className="pointer-events-box-none absolute inset-0">
          <FeedControls>
            <GoalProgressFeedback
              cue={goalProgress.cue}
              onConsumeCue={goalProgress.onConsumeCue}
              active={enabled}
            />
          </FeedControls>
        </View>
      )}
      {feedback}
      <AwaitingIndicator active={moreStatus === 'loading'} />
    </>
  )
}
