// What a learner does on a device that may be killed at any moment, by the application's own commands.
import { accountDictionary } from '@/dictionary/store/accountDatabase'
import { ensureStudyEntries } from '@/dictionary/store/studyEntries'
import { startAttempt } from '@/course/model/courseAttempt'
import {
  pendingCourseCompletions,
  saveCourseCompletion,
} from '@/learning/progress/courseCompletions'
import { pendingLearningEvents, saveLearningEvent } from '@/learning/progress/learningEvents'
import { observeLearningSubmissions } from '@/learning/progress/learningSubmissions'
import { favoriteClip } from '@/learning/saves/clipFavoriteCommand'
import { setManualMastery } from '@/learning/study/commands/manualMastery'
import { prepareVocabularySaved } from '@/learning/study/commands/vocabularySaves'
import { extendReplica } from '@/lib/replica/replicaExtensions'
import { createRandom } from '../random.ts'

/** The UUIDs of a learning space, and of what is studied in it. */
export type Curriculum = { space: string; words: readonly string[]; clips: readonly string[] }

/** After it, the server is to hold the subject once, or not at all. */
export type StudyEdit = { kind: (typeof KINDS)[number]; subject: string; on: boolean }
export type StudyReport = { begun: StudyEdit } | { kept: true }

type StudentSettings = {
  userId: string
  run: number
  curriculum: Curriculum
  report(line: StudyReport): void
}

const KINDS = ['watched', 'mastered', 'word', 'clip', 'lesson'] as const
const DAY_MS = 86_400_000
/** An upload that was cut off is left alone for a minute. */
const BETWEEN_RUNS_MS = 61_000

export function createStudent({ userId, run, curriculum, report }: StudentSettings) {
  const { space, words, clips } = curriculum
  const scope = `${userId}:${space}`
  const random = createRandom(run * 7919)
  const pick = <T>(items: readonly T[]) => items[Math.floor(items.length * random())]!

  extendReplica(accountDictionary)
  // The clock starts in the past, so that it never overtakes a token.
  const { now } = Date
  Date.now = () => now() - 30 * DAY_MS + run * BETWEEN_RUNS_MS

  function editOf(step: number): StudyEdit {
    const kind = KINDS[(run + step) % KINDS.length]!
    // The server tells events by their time.
    if (kind === 'watched') return { kind, subject: new Date(Date.now()).toISOString(), on: true }
    if (kind === 'lesson') return { kind, subject: `lesson-${run}-${step}`, on: true }
    return { kind, subject: pick(kind === 'clip' ? clips : words), on: random() < 0.6 }
  }

  function make({ kind, subject, on }: StudyEdit): Promise<unknown> {
    switch (kind) {
      case 'watched':
        return saveLearningEvent(space, {
          eventId: crypto.randomUUID(),
          identityId: pick(words),
          clipId: pick(clips),
          contentProjectionDigest: '0'.repeat(64),
          resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
          reviewedAt: subject,
        })
      case 'mastered':
        return setManualMastery(space, subject, on)
      case 'word':
        return prepareVocabularySaved({ scopeId: space, identityId: subject, saved: on }).commit()
      case 'clip':
        return favoriteClip({
          spaceId: space,
          clipId: subject,
          saved: on,
          at: new Date().toISOString(),
        })
      case 'lesson': {
        const attempt = startAttempt({ id: subject, title: subject, revision: 1, cards: [] })
        return saveCourseCompletion(scope, subject, attempt)
      }
    }
  }

  return {
    /** A word can be saved only with its entry on the device. */
    fetchWords: () => ensureStudyEntries(words, 'en'),
    startSending: () => observeLearningSubmissions(userId),

    async study(): Promise<never> {
      for (let step = 0; ; step += 1) {
        const edit = editOf(step)
        report({ begun: edit })
        await make(edit)
        report({ kept: true })
      }
    },

    async hasUnsent(): Promise<boolean> {
      const queues = [await pendingLearningEvents(space), await pendingCourseCompletions(scope)]
      return queues.some((queue) => queue.length > 0)
    },
  }
}
