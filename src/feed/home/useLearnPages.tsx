import { useMemo, useState, useSyncExternalStore, type ReactNode } from 'react'
import { accountManager, subscribeAccountManager } from '@/learning/app/accountManager'
import type { StreamEntry } from '@/learning/session/sessionState'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { headerCapsuleOf } from './headerCapsule'
import type { LearningPagerInputs } from './LearningPagerInputs'
import { groupOfWordCard, LEARN_BOUNDARY_PAGE_ID } from './learnRows'
import { BoundaryEntry } from './pages/BoundaryEntry'
import { LearningEntry } from './pages/LearningEntry'
import { StandardWordCardEntry } from './pages/StandardWordCardEntry'
import type { FeedHeader } from './useFeedHeader'
import type { LearnView } from './useLearnView'

export type PageOptions = {
  header: FeedHeader
  moving: boolean
  onOverlayChange: (pageId: string, open: boolean) => void
}

/** In rows and in places of a row. Further away, a clip page would only hold a player for nothing. */
const RENDER_DISTANCE = 2

/** Gives what draws a page of learn mode by its id. */
export function useLearnPages(
  inputs: LearningPagerInputs,
  view: LearnView,
  options: PageOptions & { refusedSwipes: number },
) {
  const { flow, spaceId, userId, onVisualReady } = inputs
  const { header, moving, onOverlayChange, refusedSwipes } = options
  const { snapshot, entryById, selectedGroup, selectedPageId, clipsVisible } = view
  const { entries, groups } = snapshot
  const manager = useSyncExternalStore(subscribeAccountManager, accountManager)
  const { reportPlayerReady, reportPlayerReleased, reportPlaybackError, confirmMastery } = flow
  const reports = useMemo(
    () => ({ reportPlayerReady, reportPlayerReleased, reportPlaybackError, confirmMastery }),
    [reportPlayerReady, reportPlayerReleased, reportPlaybackError, confirmMastery],
  )
  const resolvedWords = useMemo(
    () =>
      new Set(entries.filter(({ reviewStatus }) => reviewStatus !== 'unreviewed').map(eventIdOf)),
    [entries],
  )

  // The first clip has the device to itself, until it shows or the learner reaches for another page.
  const [hasNeighbours, setHasNeighbours] = useState(false)
  if (!hasNeighbours && (moving || !isAwaitingFrame(entryById.get(selectedPageId)))) {
    setHasNeighbours(true)
  }

  const renderWordCard = (pageId: string, groupId: string) => {
    const page = entryById.get(groupId) // a group is named after its first page
    const group = groups.find(({ id }) => id === groupId)
    if (!page || !group) return null
    const active = pageId === selectedPageId
    return (
      <StandardWordCardEntry
        spaceId={spaceId}
        step={page.step}
        active={clipsVisible && active}
        preload={clipsVisible && groupId === selectedGroup?.id}
        headerLeading={headerCapsuleOf({ active })}
        selectedStepId={group.selectedId}
        reviewed={resolvedWords.has(eventIdOf(page))}
        confirmMastery={confirmMastery}
      />
    )
  }

  const renderClip = (pageId: string) => {
    const page = entryById.get(pageId)
    const row = groups.findIndex(({ ids }) => ids.includes(pageId))
    const group = groups[row]
    if (!page || !group || !selectedGroup) return null
    const rowsAway = Math.abs(row - groups.indexOf(selectedGroup))
    const placesAway = Math.abs(group.ids.indexOf(pageId) - group.ids.indexOf(group.selectedId))
    if (Math.max(rowsAway, placesAway) > RENDER_DISTANCE) return null
    const active = pageId === selectedPageId
    const saveError = active ? snapshot.error : undefined
    return (
      <LearningEntry
        page={page}
        active={active}
        visible={clipsVisible}
        moving={moving && active}
        targetReviewed={resolvedWords.has(eventIdOf(page))}
        manager={manager}
        spaceId={spaceId}
        userId={userId}
        persistenceError={
          optionalErrorMessage(saveError, '无法保存学习记录，请重试。') ?? undefined
        }
        flow={reports}
        stream={flow.stream}
        onVisualReady={onVisualReady}
        onOverlayChange={onOverlayChange}
        headerLeading={headerCapsuleOf({ active })}
      />
    )
  }

  return (pageId: string): ReactNode => {
    if (!hasNeighbours && pageId !== selectedPageId) return null
    if (pageId === LEARN_BOUNDARY_PAGE_ID) {
      return <BoundaryEntry {...{ inputs, view, header, refusedSwipes }} />
    }
    const groupId = groupOfWordCard(pageId)
    return groupId ? renderWordCard(pageId, groupId) : renderClip(pageId)
  }
}

const isAwaitingFrame = (page: StreamEntry | undefined) =>
  page !== undefined && !page.firstFrameReady && !page.contentUnavailable && !page.mediaError

const eventIdOf = ({ step }: StreamEntry) => step.stepId.split(':')[0]
