import { randomUUID } from 'node:crypto'
import { problem } from '../../http/errors.ts'

const KEPT_RUNS = 1000

export type FeedItem = { wordId: string; clipId: string; kind: 'new' | 'review'; revision: number }

/**
 * A cursor stands for what the pages before it have handed out. A place in a list wouldn't do:
 * the list changes with every answer that the learner sends between two pages.
 */
export function createFeedCursors() {
  const runs = new Map<string, { scope: string; issued: readonly FeedItem[] }>()

  return {
    /** `scope` names the feed and the day that the cursor has to belong to. */
    issuedBefore(cursor: string | null, scope: string): readonly FeedItem[] {
      if (cursor === null) return []
      const run = runs.get(cursor)
      if (run?.scope === scope) return run.issued
      throw problem(410, 'LEARNING_FEED_CURSOR_EXPIRED', 'Begin again with the first page.')
    },

    after(issued: readonly FeedItem[], scope: string): string {
      const cursor = randomUUID()
      runs.set(cursor, { scope, issued })
      if (runs.size > KEPT_RUNS) runs.delete(runs.keys().next().value!)
      return cursor
    },
  }
}
