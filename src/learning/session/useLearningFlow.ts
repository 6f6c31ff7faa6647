import { useEffect, useLayoutEffect, useMemo, useSyncExternalStore } from 'react'
import { interfaceLanguage } from '@/i18n/translator'
import { useNetworkReadRecovery } from '@/lib/connectivity/useNetworkReadRecovery'
import { subscribeToMemoryPressure } from '@/lib/device/memoryPressure'
import { errorText } from '@/lib/errors/errorText'
import { subscribeUploadedTables } from '@/lib/replica/uploadedTables'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { sessionMemory } from '@/lib/session/sessionMemory'
import type { Stop } from '@/lib/state/stateScope'
import { debugFail } from '@/lib/telemetry/debugLog'
import { appState } from '@/platform/app-state'
import { LearningSession } from './engine/LearningSession'
import { LearningStream } from './LearningStream'

export type LearningFlow = ReturnType<typeof useLearningFlow>

type FlowOptions = {
  /** A flow that isn't enabled rests, and keeps its place. */
  enabled?: boolean
  /** Names the languages and wordbooks. Another one begins another feed. */
  contentKey?: string
}

const PLAN_REFRESH_MS = 10_000

/** Owns the session of the home feed, and tells it what happens around it. */
export function useLearningFlow(
  spaceId: string | null,
  userId: string | null,
  { enabled = true, contentKey }: FlowOptions = {},
) {
  const session = useMemo(
    () => keptSession(spaceId, userId, contentKey),
    [spaceId, userId, contentKey],
  )
  const stream = useMemo(() => new LearningStream(session), [session])
  const state = useSyncExternalStore(session.subscribe, session.getPresentationSnapshot)
  const isKnown = Boolean(spaceId && userId)

  useLayoutEffect(() => stream.connect(), [stream])
  useEffect(() => {
    const memory = sessionMemory()
    return () => (memory === sessionMemory() ? session.rest() : session.dispose())
  }, [session])
  useEffect(() => (isKnown ? watchReplica(session) : undefined), [session, isKnown])
  useEffect(
    () => (isKnown ? watchForeground(session, { enabled }) : undefined),
    [session, isKnown, enabled],
  )
  useNetworkReadRecovery({
    identity: session,
    active: isKnown && enabled,
    failure: session.readRecoveryFailure,
    retry: session.recoverNetwork,
  })

  return useMemo(
    () => ({
      stream,
      state,
      setMediaVisible: session.setMediaVisible,
      setEndVisible: session.setEndVisible,
      start: session.start,
      retry: session.retry,
      returnHome: session.returnHome,
      endIfOlderThan: session.endIfOlderThan,
      selectPage: session.selectPage,
      openFeed: session.openFeed,
      giveUpOpening: session.giveUpOpening,
      startExtraNewBatch: session.startExtraNewBatch,
      refreshPlan: session.refreshPlan,
      refreshMastery: session.refreshMastery,
      confirmMastery: session.confirmMastery,
      reportPlayerReady: session.reportPlayerReady,
      reportPlayerReleased: session.reportPlayerReleased,
      reportFirstFrame: session.reportFirstFrame,
      reportPlaybackEnded: session.reportPlaybackEnded,
      reportPlaybackError: session.reportPlaybackError,
    }),
    [session, stream, state],
  )
}

/** The feed that is under way, unless another one is asked for. */
function keptSession(
  spaceId: string | null,
  userId: string | null,
  contentKey: string | undefined,
): LearningSession {
  const session = new LearningSession(spaceId, userId, contentKey)
  if (!spaceId || !userId) return session
  const memory = sessionMemory()
  const key = JSON.stringify([spaceId, userId, contentKey, interfaceLanguage()])
  const kept = memory.get('home-feed') as { key: string; session: LearningSession } | undefined
  if (kept?.key === key) return kept.session
  kept?.session.dispose()
  memory.set('home-feed', { key, session })
  return session
}

/** From when the replica is open: the screens may be there before. */
export function watchReplica(session: LearningSession): Stop {
  let stop: Stop | undefined
  let stopped = false
  initializeUserData().then(
    () => {
      if (!stopped) stop = followTables(session)
    },
    log('sync', 'feed_observation_failed'),
  )
  return () => {
    stopped = true
    stop?.()
  }
}

function followTables(session: LearningSession): Stop {
  const stops = [
    watchTables(
      { tables: ['cache_space_clip_materials', 'local_clip_versions'], throttleMs: 0 },
      () => void session.rebindContent().catch(log('content', 'feed rebind failed')),
    ),
    watchTables({ tables: ['manual_mastery'] }, () => {
      session.invalidateFirstPage()
      session.refreshMastery().catch(log('sync', 'mastery_refresh_failed'))
    }),
    subscribeUploadedTables((tables) => {
      if (tables.includes('manual_mastery')) session.reportMasteryUploaded()
    }),
    watchTables({ tables: CHOICE_OF_WORDS }, () => {
      session.invalidateContinuation()
      void session.refreshPlan() // the daily goal is a column of the space
    }),
  ]
  return () => stops.forEach((stop) => stop())
}

const log = (category: string, event: string) => (error: unknown) =>
  debugFail(category, event, { reason: errorText(error) })

const watchTables = (options: { tables: string[]; throttleMs?: number }, onChange: () => void) =>
  powerSyncDatabase.onChange({ onChange }, options)

const CHOICE_OF_WORDS = [
  'space_active_wordbooks',
  'personal_wordbooks',
  'personal_wordbook_members',
  'learning_spaces',
]

function watchForeground(session: LearningSession, { enabled }: { enabled: boolean }): Stop {
  const isActive = () => enabled && appState.current() === 'active'
  session.setMediaActive(isActive())
  // The session itself does neither while it isn't active.
  const timer = setInterval(() => {
    void session.refreshPlan()
    session.requestStreamEntries()
  }, PLAN_REFRESH_MS)
  const stops = [
    () => clearInterval(timer),
    subscribeToMemoryPressure(session.reportMemoryPressure),
    appState.subscribe(() => {
      session.setMediaActive(isActive())
      void session.refreshPlan()
    }),
  ]
  return () => stops.forEach((stop) => stop())
}
