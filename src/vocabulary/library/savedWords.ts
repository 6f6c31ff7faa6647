import { ensureStudyEntries } from '@/dictionary/store/studyEntries'
import { t } from '@/i18n/translator'
import type { ClipProjection } from '@/learning/content/ClipMaterial'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { projectClipProjection } from '@/learning/content/projectClipMaterial'
import { readClipSaved } from '@/learning/saves/clipSaves'
import {
  SAVED_PAGE_SIZE,
  effectiveSupport,
  materialTexts,
  readMaterials,
  readySpace,
} from '@/learning/saves/savedSources'
import { errorText } from '@/lib/errors/errorText'
import { asPublicId, asUuid, normalizeUuid } from '@/lib/ids/publicIds'
import { LISTED } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { debugFail } from '@/lib/telemetry/debugLog'

type SavedWord = {
  /** A public id. */
  identityId: string
  targetWord: string
  reading?: string
  supportLanguage: string
  supportMeaning: string
  savedAt: string
}

export type VocabularyItem = SavedWord & { sourceSentence?: string }
export type VocabularyPage = { items: VocabularyItem[]; nextOffset?: number }
export type VocabularyDetail = SavedWord & {
  sourceClip?: { isClipSaved: boolean; clip: ClipProjection }
}

type SaveRow = {
  identity_id: string
  source_clip_id: string | null
  source_token_id: string | null
  saved_at: string
}
type EntryRow = {
  identity_id: string
  support_language: string
  word: string | null
  reading: string | null
  gloss: string | null
}

const SAVES =
  'SELECT identity_id, source_clip_id, source_token_id, saved_at FROM vocabulary_saves WHERE space_id = ?'

/** One page of the saved words, the newest first. */
export async function listVocabularyFromSync(
  spaceId: string,
  offset = 0,
): Promise<VocabularyPage | null> {
  const space = asUuid('spc_', spaceId)
  if (!space) return null
  await readySpace(spaceId)
  const rows = await powerSyncDatabase.getAll<SaveRow>(
    `${SAVES} ORDER BY saved_at DESC, id DESC LIMIT ? OFFSET ?`,
    [space, SAVED_PAGE_SIZE + 1, offset],
  )
  const saves = rows.slice(0, SAVED_PAGE_SIZE)
  const describe = await loadSources(space, saves, { needsClip: false })
  const items = saves.flatMap((save) => {
    const { word, material } = describe(save)
    return word ? { ...word, sourceSentence: materialTexts(material)?.targetText } : []
  })
  return { items, ...(rows.length > SAVED_PAGE_SIZE && { nextOffset: offset + SAVED_PAGE_SIZE }) }
}

/** Null for a word that isn't saved, or whose clip can't be shown. */
export async function loadVocabularyFromSync(
  spaceId: string,
  identityId: string,
): Promise<VocabularyDetail | null> {
  const [space, identity] = [asUuid('spc_', spaceId), asUuid('idn_', identityId)]
  if (!space || !identity) return null
  await readySpace(spaceId)
  const save = await powerSyncDatabase.getOptional<SaveRow>(`${SAVES} AND identity_id = ?`, [
    space,
    identity,
  ])
  if (!save) return null
  const clipId = save.source_clip_id
  const { word, gloss, material } = (
    await loadSources(space, [save], { needsClip: clipId !== null })
  )(save)
  if (!word) return null
  if (!clipId) return { ...word, supportMeaning: gloss ?? t('释义暂不可用') }
  const clip = projectClipProjection(clipId, material)
  return (
    clip && { ...word, sourceClip: { clip, isClipSaved: await readClipSaved(spaceId, clipId) } }
  )
}

/**
 * Reads the entries and clips of all these saves at once, and gives what describes each. With
 * something to show, what is missing is fetched behind the page, which is then read again.
 */
async function loadSources(
  space: string,
  saves: readonly SaveRow[],
  { needsClip }: { needsClip: boolean },
) {
  const clips = saves.flatMap(({ source_clip_id }) => source_clip_id ?? [])
  const identities = saves.map(({ identity_id }) => identity_id)
  const supportLanguage = await effectiveSupport(space)
  const read = () =>
    Promise.all([
      readMaterials(space, clips),
      powerSyncDatabase.getAll<EntryRow>(
        `SELECT identity_id, support_language, word, reading, gloss FROM cache_study_entries
         WHERE identity_id IN ${LISTED} ORDER BY support_language`,
        [JSON.stringify(identities)],
      ),
    ])
  let [materials, entries] = await read()
  const logFailure = (error: unknown) =>
    debugFail('library', 'saved_sources_failed', { reason: errorText(error) })
  const fetching = Promise.all([
    clips.length > 0 && ensureClipContent(space, clips),
    // A word that was saved on another device comes without its entry. It is listed either way.
    ensureStudyEntries(identities, supportLanguage).catch(logFailure),
  ])
  if (entries.length > 0 && (!needsClip || materials.size > 0)) fetching.catch(logFailure)
  else {
    await fetching
    ;[materials, entries] = await read()
  }
  return (save: SaveRow) => {
    const own = entries.filter(({ identity_id }) => identity_id === save.identity_id)
    const gloss =
      own.find((entry) => entry.support_language === supportLanguage)?.gloss || undefined
    const targetWord = own[0]?.word || save.source_token_id || t('词条暂不可用')
    const identityId = asPublicId('idn_', save.identity_id)
    const word: SavedWord | null = identityId
      ? {
          identityId,
          targetWord,
          reading: own[0]?.reading || undefined,
          supportLanguage,
          supportMeaning: gloss ?? targetWord,
          savedAt: save.saved_at,
        }
      : null
    return { word, gloss, material: materials.get(normalizeUuid(save.source_clip_id)) }
  }
}
