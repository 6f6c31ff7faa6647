import type { LearningPagerGroup } from '@/feed/pager/LearningPagerGroup'
import type { RecallSession } from '../recallSession'
import type { ExtraClipsByTask } from './RecallExtraClips'

/** The results of the round. A question's own page goes by its task id. */
export const RECALL_COMPLETE_PAGE_ID = 'recall-complete'
/** Stands in while there is no question: the session loads, failed to, or has no words. */
export const RECALL_EMPTY_PAGE_ID = 'recall-empty'

const EXTRA_PAGE = /^recall-extra:([^:]+):(.+)$/s

export const recallExtraPageId = (taskId: string, clipId: string): string =>
  `recall-extra:${taskId}:${clipId}`

export function parseRecallExtraPageId(pageId: string) {
  const [, taskId, clipId] = EXTRA_PAGE.exec(pageId) ?? []
  return taskId && clipId ? { taskId, clipId } : undefined
}

/** The question that a page belongs to. */
export const taskIdOfPage = (pageId: string): string =>
  parseRecallExtraPageId(pageId)?.taskId ?? pageId

/** Its answer may be seen, and so may further examples of its word. */
export function isQuestionOpen(session: RecallSession, position: number): boolean {
  const { responses, index, revealed, draft } = session
  if (position < responses.length) return true
  return position === index && (revealed || draft?.index === position)
}

type PageSources = {
  session: RecallSession | undefined
  completed: boolean
  extraClipsByTask: ExtraClipsByTask
  /** By task id. */
  selectedPages: Readonly<Record<string, string | undefined>>
}

/** A row for each answered question and for the first open one, and the page that shows. */
export function recallPages({ session, completed, extraClipsByTask, selectedPages }: PageSources) {
  if (completed) return singlePage(RECALL_COMPLETE_PAGE_ID)
  if (!session?.items.length) return singlePage(RECALL_EMPTY_PAGE_ID)

  const reached = session.items.slice(0, session.responses.length + 1)
  const groups = reached.map(({ task: { id } }, position): LearningPagerGroup => {
    const clips = (isQuestionOpen(session, position) && extraClipsByTask[id]?.clips) || []
    const ids = [id, ...clips.map(({ clipId }) => recallExtraPageId(id, clipId))]
    return { id, ids, selectedId: ids.find((pageId) => pageId === selectedPages[id]) ?? id }
  })
  return { groups, selectedId: groups[session.index]?.selectedId ?? RECALL_EMPTY_PAGE_ID }
}

function singlePage(id: string) {
  const groups: LearningPagerGroup[] = [{ id, ids: [id], selectedId: id }]
  return { groups, selectedId: id }
}
