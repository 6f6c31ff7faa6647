import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { loadCachedClipMaterials } from '@/learning/content/loadCachedClipMaterials'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import type { FeedEntry } from '@/learning/session/FeedEntry'
import { hexDigest } from '@/lib/ids/publicIds'
import { replicaQuery } from '@/lib/query/reads'
import { crypto } from '@/platform/crypto'

/** What a word means in the sentence of one clip. */
export type RecallQuestion = {
  identityId: string
  clipId: string
  contentProjectionDigest: string
  supportLanguage: string
  tokenId: string
  surface: string
  sentence: string
  meaning: string
}

/** The same question on the same material always has the same key and id. */
export type RecallTask = RecallQuestion & { assessmentKey: string; id: string }

export type RecallItem = { task: RecallTask; card: FeedEntry }

/** Null unless the word is one whole word of the clip's analysis, with an explanation. */
export function preparedRecallMaterial({ identity, clip }: FeedEntry): RecallQuestion | null {
  const { identityId } = identity
  const { contentProjectionDigest, transcript } = clip.material
  const { japaneseAnalysis, supportLanguage, targetText: sentence, tokens } = transcript
  if (!japaneseAnalysis || !supportLanguage || !hexDigest(contentProjectionDigest)) return null

  const words = japaneseAnalysis.paragraphs.flatMap(({ chunks }) =>
    chunks.flatMap((chunk) => chunk.words),
  )
  let end = 0
  for (const { literal, learningTokenIds = [], explanations = [] } of words) {
    const start = end
    end += literal.length
    const token = tokens.find(
      (candidate) =>
        candidate.identityId === identityId &&
        candidate.tokenId === learningTokenIds[0] &&
        candidate.startUtf16 === start &&
        candidate.endUtf16 === end &&
        candidate.surface === sentence.slice(start, end),
    )
    const explanation = explanations.find((given) => given.supportLanguage === supportLanguage)
    const meaning = explanation?.text.trim()
    if (!token || learningTokenIds.length !== 1 || !meaning || !explanation?.source.trim()) continue
    const { tokenId, surface } = token
    const { clipId } = clip
    return {
      identityId,
      clipId,
      contentProjectionDigest,
      supportLanguage,
      tokenId,
      surface,
      sentence,
      meaning,
    }
  }
  return null
}

/** Each answer that waits for its upload will have raised the word's revision by one. */
export async function buildRecallItem(
  cards: readonly FeedEntry[],
  pendingAnswers: number,
): Promise<RecallItem | null> {
  for (const card of cards) {
    const question = preparedRecallMaterial(card)
    if (!question) continue
    const identity = { ...card.identity, revision: card.identity.revision + pendingAnswers }
    return { task: await taskOf(question), card: { ...card, identity } }
  }
  return null
}

/** Tells whether the clip is still the one that a question was made from. */
export const recallMaterialQuery = (spaceId: string, { task }: RecallItem) =>
  replicaQuery(['recall-material', spaceId, task.id], MATERIAL_TABLES, async (signal) => {
    const { clipId, identityId } = task
    const cached = async () => (await loadCachedClipMaterials(spaceId, [clipId])).bodies.get(clipId)
    let stored = await cached()
    if (!stored) {
      // More words can be due than the cache holds clips.
      await ensureClipContent(spaceId, [clipId], signal)
      stored = await cached()
    }
    const material = projectClipMaterial(clipId, stored, identityId, new Set())
    if (!material) return false
    // The digest covers the translation too, which follows a change of the learner's language.
    const { supportLanguage, targetText } = material.transcript
    return supportLanguage === task.supportLanguage
      ? material.contentProjectionDigest === task.contentProjectionDigest
      : targetText === task.sentence
  })

const MATERIAL_TABLES = [
  'cache_space_clip_materials',
  'cache_target_clips',
  'local_clip_versions',
  'account_preferences',
  'clip_quality_reports',
]

async function taskOf(question: RecallQuestion): Promise<RecallTask> {
  const digestOf = (...texts: string[]) => crypto.sha256(JSON.stringify(texts))
  const { identityId, clipId, tokenId, sentence } = question
  const assessmentKey = await digestOf(identityId, clipId, tokenId, sentence)
  const id = await digestOf(
    'prepared-context-meaning-v1',
    assessmentKey,
    question.contentProjectionDigest,
    question.supportLanguage,
    question.meaning,
  )
  return { ...question, assessmentKey, id }
}
