/*
 * Turns a public space id into its UUID and the languages that study works with. A malformed id is
 * rejected before anything is awaited; user data is then initialized, and only after that are the
 * languages read.
 */
import { t } from '@/i18n/translator'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { loadSpaceLanguages } from '@/lib/replica/spaceLanguages'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'

export type StudySpaceContext = {
  /** The space's UUID. */
  id: string
  target_language: string
  /** One of the languages on offer, whatever is stored. */
  support_language: string
}

export async function loadStudySpace(spaceId: string): Promise<StudySpaceContext> {
  const id = decodePublicUuid(spaceId, 'spc_')
  if (!id) throw new Error('Invalid space.')
  await initializeUserData()
  const languages = await loadSpaceLanguages(powerSyncDatabase, id)
  if (!languages) throw new Error(t('无法同步学习副本。'))
  const { targetLanguage, preferredLanguage } = languages
  return {
    id,
    target_language: targetLanguage,
    support_language: effectiveSupportLanguage(preferredLanguage),
  }
}

/**
 * Runs the whole load, so it also throws for an invalid id or missing languages.
 */
export const studyLanguage = async (spaceId: string): Promise<string> =>
  (await loadStudySpace(spaceId)).support_language
