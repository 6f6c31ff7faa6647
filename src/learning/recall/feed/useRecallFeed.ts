import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useSyncExternalStore } from 'react'
import { t, useTranslation } from '@/i18n/translator'
import { useBatchClipPlayback } from '@/learning/session/sources/playbackGrants'
import { queryOwner } from '@/lib/query/accountSession'
import { useSessionState } from '@/lib/session/sessionMemory'
import { useAppActive } from '@/ui/useAppActive'
import { prepareRecallSession } from '../prepareRecallSession'
import { recallRoundResults } from '../recallRoundResults'
import type { RecallRequest, RecallSession } from '../recallSession'
import { RecallExtraClips } from './RecallExtraClips'
import { isQuestionOpen, recallPages } from './recallPages'
import { RecallRun } from './RecallRun'
import { startSpeechWarmUp } from './recallSpeech'

export type RecallFeed = ReturnType<typeof useRecallFeed>

export type RecallFeedInputs = {
  spaceId: string
  /** Null while there is no review. */
  request: RecallRequest | null
  /** The home feed is on the screen, and nothing covers it. */
  visible: boolean
  onExit: () => void
  onCompleted: (requestId: string) => void
}

/** A round of review as the pages of a feed. Nothing of one request is seen by the next. */
export function useRecallFeed({
  spaceId,
  request,
  visible,
  onExit,
  onCompleted,
}: RecallFeedInputs) {
  useTranslation()
  const active = useAppActive() && visible
  const { run, extraClips } = useRound(spaceId, request)
  const state = useSyncExternalStore(run.subscribe, run.getSnapshot)
  const preparation = usePreparedSession(spaceId, request, { isUnderWay: !!state.working })
  const prepared = preparation.data
  useLayoutEffect(() => {
    if (!request) return
    return run.attach({ prepared, active, onCompleted: () => onCompleted(request.id) })
  }, [run, request, prepared, active, onCompleted])

  const { working: session = prepared, save, completed, selectedPages } = state
  const running = active && !completed ? session : undefined
  const { extraClipsByTask, requestHorizontal } = useExtraClips(extraClips, running)
  const { groups, selectedId } = useMemo(
    () => recallPages({ session, completed, extraClipsByTask, selectedPages }),
    [session, completed, extraClipsByTask, selectedPages],
  )
  const roundResults = useMemo(() => (session ? recallRoundResults(session) : []), [session])

  const clips = (session?.items ?? []).flatMap(({ task, card }) => [
    card.clip,
    ...(extraClipsByTask[task.id]?.clips ?? []),
  ])
  const playback = useBatchClipPlayback(`recall:${spaceId}`, clips, running !== undefined)

  const { items, index } = running ?? {}
  useEffect(() => items && startSpeechWarmUp(items.slice(index)), [items, index])

  // Results that the learner has walked away from aren't waiting for them on their return.
  const exit = useEffectEvent(onExit)
  useEffect(() => {
    if (completed && !visible) exit()
  }, [completed, visible])

  const { select, claim, undoWrong, next, retrySave, requestAdvance, cancelSkip, confirmSkip } = run
  return {
    active,
    busy: save === 'saving',
    error: save === 'failed' ? t('这次回答未能保存，请重试。') : undefined,
    skipRequested: active && state.skipPageId === selectedId,
    session,
    loading: request !== null && !session && preparation.isPending,
    loadError: preparation.error ?? undefined,
    retryLoad: (): void => void preparation.refetch(),
    groups,
    selectedId,
    roundResults,
    extraClipsByTask,
    playback,
    requestHorizontal,
    select,
    claim,
    undoWrong,
    next,
    retrySave,
    requestAdvance,
    cancelSkip,
    confirmSkip,
  }
}

/** Read once for each request: another session under the learner's hands would lose their place. */
const usePreparedSession = (
  spaceId: string,
  request: RecallRequest | null,
  { isUnderWay }: { isUnderWay: boolean },
) =>
  useQuery({
    queryKey: ['recall-session', ...queryOwner(), spaceId, request?.id],
    queryFn: ({ signal }) => prepareRecallSession(spaceId, signal, request?.limit ?? null),
    enabled: request !== null && !isUnderWay,
    networkMode: 'always',
    retry: false,
    staleTime: 'static',
    gcTime: 0,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  })

/** Goes on after a lost connection, which takes the screens away. */
function useRound(spaceId: string, request: RecallRequest | null) {
  const key = `${spaceId}:${request?.id}`
  const begin = () => ({
    key,
    run: new RecallRun(spaceId, request?.limit ?? null),
    extraClips: new RecallExtraClips(spaceId),
  })
  const [kept, setRound] = useSessionState(`recall-round:${spaceId}`, begin)
  const round = kept.key === key ? kept : begin()
  if (round !== kept) setRound(round)
  return round
}

/** `running` is the session while the learner is in it. */
function useExtraClips(extraClips: RecallExtraClips, running: RecallSession | undefined) {
  useEffect(() => extraClips.start(), [extraClips])
  const openItem =
    running && isQuestionOpen(running, running.index) ? running.items[running.index] : undefined
  useEffect(() => {
    if (!openItem) return
    // The answer is drawn first.
    const turn = setTimeout(() => extraClips.loadFirstPage(openItem))
    return () => clearTimeout(turn)
  }, [extraClips, openItem])

  return {
    extraClipsByTask: useSyncExternalStore(extraClips.subscribe, extraClips.getSnapshot),
    requestHorizontal: (): void => openItem && extraClips.loadNextPage(openItem),
  }
}
