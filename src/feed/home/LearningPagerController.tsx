import { useEffect, useState } from 'react'
import { LearningPager } from '@/feed/pager/LearningPager'
import { useRecallFeed } from '@/learning/recall/feed/useRecallFeed'
import { hurryRecallPool } from '@/learning/recall/recallPool'
import { EMPTY_FEED_ENTRY_ID } from '@/learning/session/LearningStream'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { HeaderCapsuleContext } from './headerCapsule'
import type { LearningPagerInputs } from './LearningPagerInputs'
import { StreakCelebrationController } from './StreakCelebrationController'
import { useFeedHeader } from './useFeedHeader'
import { useLearnPages } from './useLearnPages'
import { useLearnReports } from './useLearnReports'
import { useLearnView } from './useLearnView'
import { SCOPE_SHEET, useOpenOverlays } from './useOpenOverlays'
import { useRecallPager } from './useRecallPager'
import { useRefusedSwipes } from './useRefusedSwipes'

/** The home feed's pager: which pages there are, which one shows, and where each gesture goes. */
export function LearningPagerController(inputs: LearningPagerInputs) {
  const { flow, recallRequest } = inputs
  const { stream } = flow
  const [moving, setMoving] = useState(false)
  const [celebrating, setCelebrating] = useState(false)
  const visible = inputs.visible && !celebrating
  const { open, onOverlayChange, onSheetChange } = useOpenOverlays()
  const recall = useRecallFeed({
    spaceId: inputs.spaceId,
    request: recallRequest,
    visible,
    onExit: inputs.onRecallExit,
    onCompleted: inputs.onRecallCompleted,
  })
  const header = useFeedHeader(inputs, { onSheetChange, recallSession: recall.session })
  const view = useLearnView(flow, { shown: visible && recallRequest === null })
  const showsReviewCount = visible && (open.has(SCOPE_SHEET) || view.boundaryShown)
  useEffect(() => (showsReviewCount ? hurryRecallPool() : undefined), [showsReviewCount])
  const refused = useRefusedSwipes(view.boundaryShown, visible)
  const renderPage = useLearnPages(inputs, view, {
    header,
    moving,
    onOverlayChange,
    refusedSwipes: refused.count,
  })
  useLearnReports(inputs, view, { moving })
  const recallPager = useRecallPager(inputs, recall, { header, moving, onOverlayChange, open })

  const { groups, emptyMessage, moreStatus, moreError } = view.snapshot
  const isOnLastWord = !view.boundaryDue && view.selectedGroup === groups.at(-1)
  const pager = recallRequest ? (
    <LearningPager {...recallPager} onMotionChange={setMoving} />
  ) : (
    <LearningPager
      groups={view.rows}
      selectedId={view.selectedPageId}
      readyPageIds={view.readyPageIds}
      renderPage={renderPage}
      enabled={visible && !open.has(SCOPE_SHEET)}
      finite={view.boundaryDue}
      {...refused.pager}
      onSelect={view.selectPage}
      onSelectGroup={view.selectRow}
      onMotionChange={(isMoving) => {
        setMoving(isMoving)
        stream.setMoving(isMoving)
      }}
      onEndReached={() => !view.boundaryDue && stream.requestMore()}
      onHorizontalEndReached={stream.requestHorizontal}
      moreStatus={isOnLastWord ? moreStatus : undefined}
      moreError={optionalErrorMessage(moreError, '加载失败，请重试') ?? undefined}
      onRetryMore={stream.retryMore}
      opening={view.opening}
      openingError={optionalErrorMessage(view.openingError, '无法打开这个视频。') ?? undefined}
      onRetryOpen={() => {
        view.swipeWait.start('entry')
        stream.retry()
      }}
      onGiveUpOpening={flow.giveUpOpening}
      emptyPage={emptyMessage ? { id: EMPTY_FEED_ENTRY_ID, message: emptyMessage } : undefined}
      goalProgress={header.goalProgress}
    />
  )
  return (
    <HeaderCapsuleContext value={header.capsule}>
      {pager}
      <StreakCelebrationController
        inputs={inputs}
        view={view}
        header={header}
        busy={moving || open.size > 0}
        onShowingChange={setCelebrating}
      />
    </HeaderCapsuleContext>
  )
}
