/*
 * Gathers the reads that the course screens rest on and derives from them the release to show, its
 * catalog and the progress restored against that catalog. The token owner and the scope decide
 * whether there is an account; with one, the usable release and the path navigation come from its
 * settings, without one those two reads have no setting. Settings that can't be read are reset on
 * the way, so that callers see a fresh start instead of a lasting error.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { releaseCatalog } from '@/course/model/courseRelease'
import { restoreCourseProgress } from '@/course/model/restoreCourseProgress'
import { useInterfaceLanguage } from '@/i18n/translator'
import { courseProgressQuery } from '@/learning/progress/courseProgressQueries'
import { courseAccountScope } from '@/learning/progress/courseRecords'
import { accessTokenOwner, subscribeAccessTokenOwner } from '@/lib/http/accessTokens'
import { isUnreadable, type LocalSetting } from '@/lib/device/localSetting'
import { useResource } from '@/lib/state/screenBindings'
import { coursePathNavigationResource } from './coursePathNavigationResource'
import { usableCourseRelease } from './courseReleaseQuery'
import { useCourseCatalog } from './useCourseCatalog'

export type CourseSources = ReturnType<typeof useCourseSources>

/** What is stored and published for a learning scope: releases, progress and jumps. */
export function useCourseSources(scope: string) {
  const client = useQueryClient()
  const language = useInterfaceLanguage()
  const owner = useSyncExternalStore(subscribeAccessTokenOwner, accessTokenOwner)
  const space = courseAccountScope(scope)
  // Memoized because the settings are handed to hooks and effects that depend on their identity.
  const account = useMemo(() => {
    const accountId = scopeAccount(scope, owner)
    if (!accountId || !space) return undefined
    return {
      usable: usableCourseRelease(accountId, language),
      navigation: coursePathNavigationResource(accountId, space),
    }
  }, [scope, owner, space, language])
  const usable = useRecoveredSetting(account?.usable)
  const navigation = useRecoveredSetting(account?.navigation.read)

  const latest = useCourseCatalog().release
  // An account sees its own usable release even when a newer one is out: with 4 usable and 5
  // latest, it stays on 4 until the usable setting changes. Without an account the latest release
  // is shown directly.
  const publishedRelease = (account ? usable.data?.value : latest.data) ?? null
  const catalog = useMemo(() => releaseCatalog(publishedRelease), [publishedRelease])

  const stored = useQuery({ ...courseProgressQuery(scope), enabled: space !== null })
  const serverProgress = useMemo(
    () => restoreCourseProgress(catalog, stored.data),
    [catalog, stored.data],
  )

  // progressReady holds at once without a learning space, because the progress query is disabled
  // then and there is nothing to wait for.
  return {
    client,
    owner,
    /** Absent for a guest, and for an account without a learning space. */
    account,
    usable,
    navigation,
    latest,
    publishedRelease,
    catalog,
    stored,
    serverProgress,
    hasSpace: space !== null,
    progressReady: space === null || stored.data !== undefined,
  }
}

/** The account of the owner, when they are signed in and the scope is theirs. */
export function scopeAccount(scope: string, owner: string): string | undefined {
  // The owner is a JSON array that starts with account and session. For ["a1","s1"] the scope
  // "a1:x" gives "a1", while "a12:x" gives undefined: the colon keeps one id from matching a
  // longer one.
  const [accountId, sessionId] = JSON.parse(owner) as (string | null)[]
  return accountId && sessionId && scope.startsWith(`${accountId}:`) ? accountId : undefined
}

/** What another version has stored, and this one can't read, counts as nothing stored. */
function useRecoveredSetting<T>(setting: LocalSetting<T> | undefined) {
  const snapshot = useResource(setting)
  const { error } = snapshot
  useEffect(() => {
    // Other errors are left alone and reach the caller through the snapshot.
    if (setting && isUnreadable(error))
      setting
        .reset()
        .commit()
        .catch(() => {}) // a retry reads again
  }, [setting, error])
  return snapshot
}
