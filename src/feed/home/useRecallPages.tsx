/*
 * Maps a page id to what the pager draws: the round's results, a clip with its question, or a
 * notice when there is no question to show. `recall` supplies the session that the item is looked
 * up in and the playback grants for its clip. Answers go back through its `claim`, `undoWrong` and
 * `next`.
 */
import type { ReactNode } from 'react'
import { RecallClipController } from '@/feed/recall/RecallClipController'
import { RecallNotice } from '@/feed/recall/RecallNotice'
import { t, useTranslation } from '@/i18n/translator'
import {
  isQuestionOpen,
  parseRecallExtraPageId,
  RECALL_COMPLETE_PAGE_ID,
  RECALL_EMPTY_PAGE_ID,
} from '@/learning/recall/feed/recallPages'
import type { RecallFeed } from '@/learning/recall/feed/useRecallFeed'
import type { RecallSession } from '@/learning/recall/recallSession'
import { grantOf } from '@/learning/session/sources/playbackGrants'
import { useStableActions } from '@/ui/useStableActions'
import { HEADER_CAPSULE } from './headerCapsule'
import type { LearningPagerInputs } from './LearningPagerInputs'
import { RecallCompletionEntry } from './pages/RecallCompletionEntry'
import type { PageOptions } from './useLearnPages'

/** Gives what draws a page of recall mode by its id. */
export function useRecallPages(
  inputs: LearningPagerInputs,
  recall: RecallFeed,
  { header, moving, onOverlayChange, isUncovered }: PageOptions & { isUncovered: boolean },
) {
  useTranslation()
  const { session, playback } = recall
  const { retryPlayback } = useStableActions({ retryPlayback: () => void playback.refetch() })

  const renderClip = (pageId: string) => {
    // An id that doesn't parse as an extra page is taken as the task's id itself. `clipId` then
    // stays undefined, and the item's own clip is shown.
    const { taskId = pageId, clipId } = parseRecallExtraPageId(pageId) ?? {}
    const index = session?.items.findIndex(({ task }) => task.id === taskId) ?? -1
    // Without a session or a matching task the index is -1, which gives undefined here, and the
    // page draws nothing.
    const item = session?.items[index]
    const extraClip = recall.extraClipsByTask[taskId]?.clips.find((clip) => clip.clipId === clipId)
    if (!session || !item || (clipId && !extraClip)) return null
    const clip = extraClip ?? item.card.clip
    // A grant for this clip goes before the playback that the clip came with. The draft is given
    // only to the question it belongs to. With five items the label for the results appears at
    // index 4, but not while the draft there says that the word was missed.
    return (
      <RecallClipController
        key={pageId}
        {...{ pageId, item, extraClip, moving, onOverlayChange, retryPlayback }}
        space={inputs.spaceId}
        playback={grantOf(playback.data, clip.clipId) ?? clip.playback}
        playbackPending={playback.isFetching}
        response={session.responses[index]}
        draftRecalled={session.draft?.index === index ? session.draft.recalled : undefined}
        revealed={isQuestionOpen(session, index)}
        active={isUncovered && pageId === recall.selectedId}
        busy={recall.busy}
        headerLeading={HEADER_CAPSULE}
        nextLabel={endsRound(session, index) ? t('查看结果') : t('下一题')}
        onClaim={recall.claim}
        onUndoWrong={recall.undoWrong}
        onNext={recall.next}
      />
    )
  }

  return (pageId: string): ReactNode => {
    if (pageId === RECALL_COMPLETE_PAGE_ID) {
      return <RecallCompletionEntry {...{ inputs, header }} results={recall.roundResults} />
    }
    // Ids other than the two fixed ones count as clips. The empty page also serves while loading
    // and after a failure.
    if (pageId !== RECALL_EMPTY_PAGE_ID) return renderClip(pageId)
    return (
      <RecallNotice
        {...noticeOf(recall)}
        busy={recall.loading}
        headerLeading={HEADER_CAPSULE}
        onBack={inputs.onRecallExit}
      />
    )
  }
}

/** A word that is missed on the last question is asked once more. */
const endsRound = ({ items, draft }: RecallSession, index: number) =>
  index === items.length - 1 && draft?.recalled !== false

/**
 * Loading is asked first, so a retry shows the preparing text even if the last error is still set.
 * Only the failure carries `onRetry`.
 */
function noticeOf({ loading, loadError, retryLoad }: RecallFeed) {
  if (loading) {
    return {
      title: t('正在准备复习'),
      description: t('正在为学过的表达挑选合适的视频。准备好后开始。'),
    }
  }
  if (loadError) {
    return {
      title: t('暂时无法准备复习'),
      description: t('暂时无法读取复习材料，请重试。'),
      onRetry: retryLoad,
    }
  }
  return {
    title: t('暂时没有可复习的内容'),
    description: t('继续看视频，之后再来检查学过的表达。'),
  }
}
