import { useEffect, useEffectEvent, useLayoutEffect, useState, type ReactNode } from 'react'
import { useTranslation } from '@/i18n/translator'
import type { StudyBook } from '@/learning/study/reads/StudySnapshot'
import type { StudyCenterState } from '@/learning/study/reads/useStudyCenter'
import { useStudyWrites } from '@/learning/study/writes/useStudyWrites'
import { useSessionState } from '@/lib/session/sessionMemory'
import { useHapticScope } from '@/ui/haptics'
import { useBackKey } from '@/ui/useBackKey'
import { useStableActions } from '@/ui/useStableActions'
import { StudyBookSelectionController } from '../collections/StudyBookSelectionController'
import { withShownTitle } from '../collections/studyCollectionQueries'
import { idOf } from '../controls/idOf'
import { LearningCenterHomeController } from '../home/LearningCenterHomeController'
import { StudyBookPreviewController } from '../preview/StudyBookPreviewController'
import { StudyPageStack, type StudyStackPage } from './StudyPageStack'
import { HOME_KEY, useStudyStack, type StudyStackEntry } from './useStudyStack'

export type StudyOverviewControllerProps = {
  spaceId: string
  center: Pick<StudyCenterState, 'data'>
  rootBottomSpace?: ReactNode
  active?: boolean
  /** Raised to ask for the collection manager. */
  manageBooksNonce?: number
  onPlayWord: (identityId: string) => void
  onCoveredChange?: (covered: boolean) => void
}

/** The study tab: its home, and over it the collection manager and a collection's words. */
export function StudyOverviewController(props: StudyOverviewControllerProps) {
  useTranslation()
  const { spaceId, active = true, manageBooksNonce = 0, onCoveredChange } = props
  const summarized = props.center.data?.books
  const summarizedIds = JSON.stringify(summarized?.map(idOf))
  /** The summary follows a choice only when the server has heard of it. */
  const [choice, setChoice] = useState<{ books: readonly StudyBook[]; replacedIds: string }>()
  if (choice && choice.replacedIds !== summarizedIds) setChoice(undefined)
  const studied = choice?.books ?? summarized
  const stack = useStudyStack()
  const top = stack.entries.at(-1)
  const writes = useStudyWrites(spaceId, top?.key ?? HOME_KEY, active)
  const haptics = useHapticScope(active, top?.key)
  const [navigationLocked, setNavigationLocked] = useState(false)

  const { pop, openManager } = useStableActions({
    pop: () => (writes.isBusy() ? undefined : stack.pop()),
    openManager: (forWordId?: string) =>
      stack.push({ kind: 'manage', studiedIds: studied?.map(idOf), forWordId }),
  })
  const requests = { spaceId, nonce: manageBooksNonce, active }
  useManagerRequests(requests, () => top?.kind !== 'manage' && openManager())
  // Enabled after the pages' own, and so asked before them.
  useBackKey(active && stack.transitioning, () => {})
  const isCovered = top !== undefined
  useLayoutEffect(() => onCoveredChange?.(isCovered), [isCovered, onCoveredChange])

  const home: StudyStackPage = {
    key: HOME_KEY,
    presentation: 'push',
    preventDismiss: false,
    footer: props.rootBottomSpace,
    content: (
      <LearningCenterHomeController
        active={active && !isCovered}
        spaceId={spaceId}
        books={studied?.map(withShownTitle)}
        onManage={() => openManager()}
        onCreateForWord={({ id }) => openManager(id)}
        onPlayWord={props.onPlayWord}
      />
    ),
  }
  const pageOf = (entry: StudyStackEntry): StudyStackPage => {
    const shared = { spaceId, active: active && entry === top }
    if (entry.kind === 'preview') {
      const content = (
        <StudyBookPreviewController
          {...shared}
          book={entry.book}
          onBack={pop}
          onNavigationLockChange={setNavigationLocked}
        />
      )
      return { key: entry.key, presentation: 'push', preventDismiss: navigationLocked, content }
    }
    const content = (
      <StudyBookSelectionController
        {...shared}
        studiedIds={entry.studiedIds}
        forWordId={entry.forWordId}
        writes={writes}
        haptics={haptics}
        onOpen={(book) => stack.push({ kind: 'preview', book })}
        onChosen={(books) => setChoice({ books, replacedIds: summarizedIds })}
        onClose={pop}
      />
    )
    return { key: entry.key, presentation: 'modal', preventDismiss: writes.busy, content }
  }
  return (
    <StudyPageStack
      pages={[home, ...stack.entries.map(pageOf)]}
      transitioning={stack.transitioning}
      onScreenEvent={stack.onScreenEvent}
      onDismiss={(key) => {
        if (!writes.isBusy()) stack.dismiss(key)
      }}
    />
  )
}

type ManagerRequests = { spaceId: string; nonce: number; active: boolean }

/** A request waits for the tab to be shown, and may be what brings the tab into being. */
function useManagerRequests(requests: ManagerRequests, onRequest: () => void): void {
  const { spaceId, nonce, active } = requests
  const [handled, setHandled] = useSessionState(`manager-requests:${spaceId}`, () => 0)
  const request = useEffectEvent(onRequest)
  useEffect(() => {
    if (!active || nonce <= handled) return
    setHandled(nonce)
    request()
  }, [nonce, active, handled, setHandled])
}
