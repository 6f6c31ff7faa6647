/*
 * Turns the guest feed's state into what a screen can draw: a failure with its retry, an opening
 * state, or an open feed with its pager. Swipes come in as page or group ids, are turned back into
 * a target and perhaps a clip, and go through goToGuestPage, which starts the wait measurement
 * before it moves the feed's selection. The sign-in page leaves that path early and is never
 * selected.
 */
import { useMemo, useState } from 'react'
import { markFeedHintLearned } from '@/feed/hints/feedHintJourney'
import { feeds } from '@/learning/session/feedObservation'
import { useNetworkReadRecovery } from '@/lib/connectivity/useNetworkReadRecovery'
import { rowIndexOf, rowOf, selectedClipOf } from './guestFeedState'
import {
  findGuestPage,
  guestGroups,
  guestPageId,
  nearGuestPages,
  selectedPageIdOf,
  SIGN_IN_PAGE,
} from './guestPages'
import { deviceGuestStore } from './guestStore'
import { useGuestFeed } from './useGuestFeed'
import { useGuestObservation } from './useGuestObservation'

export type GuestFeedControllerProps = {
  supportLanguage: string
  visible: boolean
  onSignIn: () => void
  /** The learner sees something now. */
  onVisualReady?: () => void
}

export function useGuestFeedView(props: GuestFeedControllerProps, store = deviceGuestStore) {
  const { supportLanguage, visible, onSignIn } = props
  const { feed, state, saveFailure, failure, restart } = useGuestFeed(props, store)
  const wait = useGuestObservation({ state, visible, saveFailure, failure })
  const [moving, setMoving] = useState(false)
  const layout = useMemo(
    () => state && { groups: guestGroups(state), pages: nearGuestPages(state) },
    [state],
  )
  const row = state && rowOf(state, state.selectedId)
  // JSON text compares by value, so the identity changes when the language, the token or the
  // selected row does, and not with every new state object. Before there is a state, its two parts
  // become null.
  const cancelRecovery = useNetworkReadRecovery({
    identity: JSON.stringify([supportLanguage, state?.token, state?.selectedId]),
    active: visible && !moving,
    failure: row?.error,
    retry: () => row && feed.select(row.targetId),
  })

  // Comes before the check for a missing state: a first read that failed leaves no state either,
  // and would else look like a feed that is still opening.
  if (failure) {
    const retry = () => {
      wait.start('entry')
      cancelRecovery()
      restart()
    }
    return { status: 'failed', failure, retry } as const
  }
  if (!state || !layout || !row) return { status: 'opening' } as const

  const goToGuestPage = (targetId: string, clipId?: string) => {
    cancelRecovery()
    if (targetId === SIGN_IN_PAGE) {
      feed.dropWaitingSelection()
      feeds.guest.unavailable('login_gate')
      return onSignIn()
    }
    // A wait starts only when something else will be shown. From target A on its first clip, going
    // to A's second clip starts a horizontal wait and going to target B a vertical one; choosing
    // A's first clip again starts none, though the feed is still told.
    if (targetId !== state.selectedId) wait.start('vertical', { group: targetId })
    else if (clipId && clipId !== selectedClipOf(state, row)?.clipId) {
      wait.start('horizontal', { group: targetId, page: guestPageId(targetId, clipId) })
    }
    feed.select(targetId, clipId)
  }

  const selectedId = selectedPageIdOf(state, row)
  // Undefined on the last row, which leaves the forward swipe enabled there. A next row that needs
  // media can't be swiped to, but the attempt selects it.
  const next = state.rows[rowIndexOf(state, state.selectedId) + 1]
  const pager = {
    groups: layout.groups,
    selectedId,
    enabled: visible,
    forwardSwipeEnabled: !next?.needsMedia,
    onForwardSwipeAttempt: next?.needsMedia ? () => goToGuestPage(next.targetId) : undefined,
    onSelect(pageId: string): void {
      // Looked up in the current state, so an id that has no page there is ignored.
      const page = findGuestPage(state, pageId)
      if (!page) return
      if (pageId !== selectedId) void markFeedHintLearned('horizontal-swipe')
      goToGuestPage(page.targetId, page.clipId)
    },
    onSelectGroup(groupId: string): void {
      if (groupId !== state.selectedId) void markFeedHintLearned('vertical-swipe')
      goToGuestPage(groupId)
    },
    onMotionChange: setMoving,
    onEndReached(): void {},
    onHorizontalEndReached: () => feed.loadMoreClips(),
  }
  const { pages } = layout
  return { status: 'open', pager, pages, state, moving, wait, feed, goToGuestPage } as const
}
