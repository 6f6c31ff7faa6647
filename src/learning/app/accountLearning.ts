import {
  focusManager,
  onlineManager,
  useQuery,
  useQueryClient,
  type QueryClient,
} from '@tanstack/react-query'
import { useCallback, useEffect, useEffectEvent, useMemo } from 'react'
import { useAuth, type AuthSession } from '@/account/AuthProvider'
import { proveAlive } from '@/account/deletionNote'
import { appApi } from '@/lib/app-api/appApi'
import { AppApiError } from '@/lib/errors/requestErrors'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { replicaQuery } from '@/lib/query/reads'
import { downloadAccountCheckpoint } from '@/lib/replica/accountCheckpoint'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { readStartCopy, writeStartCopy } from '@/lib/startup/startCopy'
import { ContractError } from '@/lib/errors/contractFault'
import { debugFail } from '@/lib/telemetry/debugLog'
import { isRecord } from '@/lib/valueChecks'
import {
  BOOTSTRAP_TABLES,
  loadAccountBootstrapFromSync,
  TARGET_LANGUAGE,
  type AccountLearning,
} from '@/learning/study/accountBootstrap'
import { deviceTimeZone } from '@/learning/study/deviceTimeZone'
import { loadLearningPreferencesFromSync } from '@/learning/study/languagePreference'
import { syncPronunciationVoiceVersion } from '@/media/speech/lazyPronunciations'
import { setAccountManager } from './accountManager'

export type AccountLearningState =
  | { status: 'signed_out' | 'loading' }
  | { status: 'ready'; learning: AccountLearning }
  | { status: 'error'; error: Error }

export type AccountLearningResult = {
  state: AccountLearningState
  defaultSupportLanguage?: string
  /** Asks everything anew. It never fails: how it went shows in the state. */
  reload: () => Promise<void>
  /** The same for what this device knows by itself. */
  reread: () => Promise<void>
}

type Bootstrap = {
  manager?: boolean
  pronunciationVersion?: string
  preferences?: { defaultSupportLanguage?: string }
}

/** What a signed-in learner needs before there is anything to learn: a space and a language. */
export function useAccountLearning({
  session,
  supportLanguage,
  waiting = false,
}: {
  session: AuthSession | null
  supportLanguage: string
  /** Something else has to be known first. Until then, what is known already is given. */
  waiting?: boolean
}): AccountLearningResult {
  const client = useQueryClient()
  const { signOut } = useAuth()
  const enabled = session !== null && !waiting
  const learning = useQuery({ ...accountLearningQuery(client, supportLanguage), enabled })
  const bootstrap = useQuery({ ...accountBootstrapQuery(session?.id), enabled })
  const refreshQuery = useMemo(() => accountRefreshQuery(client), [client])
  const refresh = useQuery({ ...refreshQuery, enabled })

  const { error: bootstrapError, refetch: refetchBootstrap } = bootstrap
  const { error: refreshError, refetch: refetchRefresh } = refresh
  const { refetch: refetchLearning } = learning

  const { data: answer } = bootstrap
  const pronunciationVersion = answer?.pronunciationVersion
  // A change of language drops the answer, which takes no right away.
  useEffect(() => answer && setAccountManager(answer.manager === true), [answer, client])
  useEffect(() => {
    if (pronunciationVersion) syncPronunciationVoiceVersion(pronunciationVersion)
  }, [pronunciationVersion])

  const leave = useEffectEvent(() => void signOut().catch(() => {}))
  useEffect(() => {
    if (bootstrapError instanceof AppApiError && bootstrapError.status === 401) leave()
  }, [bootstrapError])
  useEffect(() => {
    if (refreshError) debugFail('sync', 'account_refresh_failed', { reason: refreshError.message })
  }, [refreshError])

  const reload = useCallback(async () => {
    await client.invalidateQueries({ queryKey: ['state-initialization'] })
    await Promise.all([refetchLearning(), refetchBootstrap(), refetchRefresh()])
  }, [client, refetchLearning, refetchBootstrap, refetchRefresh])
  const reread = useCallback(async () => void (await refetchLearning()), [refetchLearning])
  const state = useMemo(
    () => stateOf(session !== null, learning.data, learning.error),
    [session, learning.data, learning.error],
  )
  const defaultSupportLanguage = bootstrap.data?.preferences?.defaultSupportLanguage
  return useMemo(
    () => ({ state, defaultSupportLanguage, reload, reread }),
    [state, defaultSupportLanguage, reload, reread],
  )
}

/** A record that was there once outlives a later failure. */
function stateOf(
  signedIn: boolean,
  learning: AccountLearning | undefined,
  error: Error | null,
): AccountLearningState {
  if (!signedIn) return { status: 'signed_out' }
  if (learning) return { status: 'ready', learning }
  return error ? { status: 'error', error } : { status: 'loading' }
}

/** From this device when it knows, and else from the server, which then creates what is missing. */
export function accountLearningQuery(client: QueryClient, supportLanguage: string) {
  const query = replicaQuery(['account-learning'], BOOTSTRAP_TABLES, async () => {
    const assertCurrent = queryGuard()
    const bootstrap = await loadAccountBootstrapFromSync()
    const learning: AccountLearning =
      bootstrap?.learning ??
      (await inChosenLanguage(
        await client.fetchQuery(
          initializationQuery('learning', (signal) => initializeLearning(supportLanguage, signal)),
        ),
      ))
    assertCurrent()
    writeStartCopy('learning', learning)
    return learning
  })
  return {
    ...query,
    initialData: () => readStartCopy('learning', isAccountLearning),
    initialDataUpdatedAt: 0, // so that the replica is read all the same
    // Screens that come back after a lost connection would close if they had to wait for it.
    gcTime: Infinity,
    meta: { ...query.meta, languageIndependent: true },
  }
}

/** The server's answer is kept, and the learner may have chosen another language since. */
async function inChosenLanguage(learning: AccountLearning): Promise<AccountLearning> {
  const preference = await loadLearningPreferencesFromSync(learning.scopeId)
  return preference
    ? { ...learning, supportLanguage: preference.effectiveSupportLanguage }
    : learning
}

const isAccountLearning = (value: unknown): value is AccountLearning =>
  isRecord(value) &&
  typeof value.scopeId === 'string' &&
  value.targetLanguage === TARGET_LANGUAGE &&
  typeof value.supportLanguage === 'string' &&
  Array.isArray(value.activeWordbooks) &&
  value.activeWordbooks.every(isRecord)

/** A request that is made once for each owner, however often its result is needed. */
export function initializationQuery<T>(name: string, fetch: (signal: AbortSignal) => Promise<T>) {
  return {
    queryKey: ['state-initialization', ...queryOwner(), name],
    queryFn: guarded(fetch),
    staleTime: Infinity,
    networkMode: 'always' as const,
    meta: { languageIndependent: true },
  }
}

async function initializeLearning(
  supportLanguage: string,
  signal: AbortSignal,
): Promise<AccountLearning> {
  const assertCurrent = queryGuard(signal)
  const learning = (await appApi.initializeAccountLearning(
    { supportLanguage, timeZone: deviceTimeZone() },
    signal,
  )) as AccountLearning
  assertCurrent()
  await ensureAccountData(true) // so that the new space is here, too
  return { ...learning, supportLanguage: effectiveSupportLanguage(learning.supportLanguage) }
}

const accountBootstrapQuery = (sessionId: string | undefined) => ({
  queryKey: ['account-bootstrap', ...queryOwner(), sessionId],
  queryFn: guarded((signal) =>
    proveAlive(async () => (await appApi.getAccountBootstrap(signal)) as Bootstrap),
  ),
  staleTime: cachePolicy.query.staleMs,
})

const INTERRUPTED = ['account-refresh-cancelled', 'lifecycle-suspended']

/** Brings the replica up to date at the start, after each pause and after each lost connection. */
export function accountRefreshQuery(client: QueryClient = getSessionQueryClient()) {
  const assertCurrent = queryGuard()
  return {
    queryKey: ['state-account-download-checkpoint', ...queryOwner()],
    async queryFn() {
      assertCurrent()
      const checkpoint = await downloadAccountCheckpoint()
      assertCurrent()
      await client.invalidateQueries({ predicate: ({ meta }) => Array.isArray(meta?.tables) })
      assertCurrent()
      return checkpoint
    },
    staleTime: Infinity,
    networkMode: 'always' as const,
    refetchOnWindowFocus: 'always' as const,
    refetchOnReconnect: 'always' as const,
    retry: (failures: number, error: Error) =>
      failures < 1 &&
      error instanceof ContractError &&
      INTERRUPTED.includes(error.fault.code) &&
      focusManager.isFocused() &&
      onlineManager.isOnline(),
    meta: { languageIndependent: true },
  }
}

function guarded<T>(fetch: (signal: AbortSignal) => Promise<T>) {
  return async ({ signal }: { signal: AbortSignal }): Promise<T> => {
    const assertCurrent = queryGuard(signal)
    assertCurrent()
    const value = await fetch(signal)
    assertCurrent()
    return value
  }
}
