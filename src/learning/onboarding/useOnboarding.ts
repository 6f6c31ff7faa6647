import { useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { useCourseCatalog } from '@/course/content/useCourseCatalog'
import type { PathStage } from '@/course/model/coursePathPosition'
import { AVAILABLE_INTERFACE_LANGUAGES, resolveInterfaceLanguage } from '@/i18n/languages'
import { isUnreadable } from '@/lib/device/localSetting'
import { onboardingRecord } from '@/lib/settings/onboardingRecord'
import type {
  OnboardingAnswers,
  OnboardingRecord,
  OnboardingStep,
} from '@/lib/settings/onboardingRecord'
import { errorFromFault } from '@/lib/errors/contractFault'
import { useResource } from '@/lib/state/screenBindings'
import { useSessionState } from '@/lib/session/sessionMemory'
import { courseEntryLevels, courseEntrySelection } from './courseEntryLevels'
import type { CourseEntryLevel } from './courseEntryLevels'
import {
  adjacentStep,
  asCompleted,
  cleanedAnswers,
  isClosingStep,
  newOnboardingRecord,
  patchedAnswers,
  restoreOnboardingEntry,
  withNextStep,
} from './recordChanges'
import { RecordKeeper } from './RecordKeeper'
import { useReleaseRecovery } from './useReleaseRecovery'

/** All but `rememberLanguage` do nothing while a save is pending. */
export type OnboardingOperations = {
  /** In memory only: the next save carries them. */
  updateAnswers(patch: Partial<OnboardingAnswers>): void
  setSupportLanguage(languageTag: string): void
  next(): void
  back(): void
  commitMagicProgress(answers: OnboardingAnswers, step: OnboardingStep): void
  complete(wantsAccount?: boolean): void
  /** For a learner who has chosen a language in the settings, and so needs no onboarding any more. */
  rememberLanguage(languageTag: string): Promise<void>
  retry(): void
  /** Ends the wait for a retry, when the learner goes back to change what couldn't be saved. */
  dropFailedSave(): void
  /** Begins as on a new device, where another version has left a record that this one can't read. */
  startOver(): void
}

export type OnboardingFlowModel = OnboardingOperations & {
  /** Whether the learner of this device has finished onboarding. */
  page: 'onboarding' | 'account'
  record: OnboardingRecord
  loading: boolean
  saving: boolean
  /** A failed save, else the load error. */
  error: Error | null
  loadError: Error | null
  saveError: Error | null
  /** The load error will last: what is stored makes no sense to this version. */
  unreadable: boolean
  /** The learner asked to sign in at the end. */
  wantsAccount: boolean
  inClosingSteps: boolean
  entryLevels: readonly CourseEntryLevel[]
  preferences: {
    supportLanguage: string
    /** Where in the course the learner begins, once onboarding is completed. */
    startingPoint: PathStage | null
  }
}

/** The learning app makes one for everybody. */
export function useOnboarding(): OnboardingFlowModel {
  const { release, catalog } = useCourseCatalog()
  useReleaseRecovery(release)
  const entryLevels = useMemo(() => courseEntryLevels(catalog), [catalog])
  const { data: stored, error: readFault } = useResource(onboardingRecord)
  const found = recordToTake(stored, release.data ? entryLevels : null)
  // A change of language or a lost connection mounts this afresh. Even one render without the record
  // would close the learner's screens.
  const [keeper] = useSessionState('onboarding', () => new RecordKeeper(found))
  useLayoutEffect(() => {
    if (found) keeper.take(found)
  }, [keeper, found])
  const kept = useSyncExternalStore(keeper.subscribe, keeper.getSnapshot)
  const [wantsAccount, setWantsAccount] = useState(false)

  const loading = !kept.taken && (!readFault || stored !== null || release.isPending)
  // A later fetch that fails must not take the application away from a learner who is using it.
  const releaseError = kept.taken ? null : release.error
  const { refetch } = release

  return useMemo(() => {
    const { record, saving, saveError } = kept
    const loadError = releaseError ?? (readFault && errorFromFault(readFault))
    return {
      page: record.completed ? 'account' : 'onboarding',
      record,
      loading,
      saving,
      error: saveError ?? loadError,
      loadError,
      saveError,
      unreadable: isUnreadable(readFault),
      wantsAccount,
      inClosingSteps: !record.completed && isClosingStep(record.step),
      entryLevels,
      preferences: {
        supportLanguage: resolveInterfaceLanguage(record.supportLanguage),
        startingPoint: record.completed
          ? courseEntrySelection(entryLevels, record.answers.startingLevelId)
          : null,
      },
      ...operationsOf(keeper, entryLevels, { refetch, setWantsAccount }),
    }
  }, [keeper, kept, loading, releaseError, readFault, wantsAccount, entryLevels, refetch])
}

/**
 * Null while there is something to wait for. Only a learner who has no place in the course yet
 * waits for its levels.
 */
function recordToTake(
  stored: { value: OnboardingRecord | null } | null,
  levels: readonly CourseEntryLevel[] | null,
): OnboardingRecord | null {
  if (stored?.value?.completed) return stored.value
  return stored && levels && restoreOnboardingEntry(stored.value ?? newOnboardingRecord(), levels)
}

function operationsOf(
  keeper: RecordKeeper,
  levels: readonly CourseEntryLevel[],
  { refetch, setWantsAccount }: { refetch(): unknown; setWantsAccount(wants: boolean): void },
): OnboardingOperations {
  return {
    updateAnswers: (patch) =>
      keeper.edit((record) => {
        const answers = patchedAnswers(record.answers, patch, levels)
        return answers && { ...record, answers }
      }),
    setSupportLanguage(supportLanguage) {
      if (AVAILABLE_INTERFACE_LANGUAGES.some(({ languageTag }) => languageTag === supportLanguage))
        keeper.save((record) => ({ ...record, supportLanguage }))
    },
    next: () => void keeper.save((record) => withNextStep(record, levels)),
    back: () => void keeper.save((record) => ({ ...record, step: adjacentStep(record.step, -1) })),
    commitMagicProgress: (answers, step) =>
      void keeper.save((record) => ({ ...record, step, answers: cleanedAnswers(answers, levels) })),
    complete(wantsAccount = false) {
      if (keeper.save((record) => asCompleted(record, levels))) setWantsAccount(wantsAccount)
    },
    rememberLanguage: (supportLanguage) =>
      keeper.saveNow((record) => ({
        ...record,
        supportLanguage,
        completed: true,
        step: 'lesson-splash',
      })),
    retry() {
      refetch()
      if (!keeper.retry()) onboardingRecord.refresh().catch(() => {})
    },
    dropFailedSave: () => keeper.dropFailedSave(),
    // When this fails too, the page with its two buttons just stays.
    startOver: () =>
      void onboardingRecord
        .reset()
        .commit()
        .catch(() => {}),
  }
}
