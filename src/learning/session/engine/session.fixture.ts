/*
 * Opens a session for a test learner and offers the moves that a pager and its players would make.
 * Each helper reads a fresh snapshot, so it follows the session as pages come and go. openSession
 * leaves the session idle, while startSession also awaits its start.
 */
import { expect } from 'vitest'
import { eventually, type Learner } from '@/learning/progress/learner.fixture'
import { resetPlayer } from '@/platform/clip-preparation/index.node'
import { watchReplica } from '../useLearningFlow'
import { LearningSession } from './LearningSession'

/** A session of a learner, and what a pager and its players would do with it. */
export function openSession(learner: Learner) {
  resetPlayer()
  const session = new LearningSession(learner.space, learner.userId, 'first book')
  learner.atEnd(session.dispose)
  learner.atEnd(watchReplica(session))

  const state = () => {
    const snapshot = session.getSnapshot()
    // Narrows the snapshot to an active one, so that a helper used too early fails with the status
    // in its message.
    if (snapshot.status !== 'active') throw new Error(`The session is ${snapshot.status}.`)
    return snapshot
  }
  const selected = () => state().pages[state().viewIndex]!
  const page = (stepId: string) => state().pages.find(({ step }) => step.stepId === stepId)!
  const playable = () => eventually(() => expect(selected().step.clip.playbackUri).toBeDefined())
  return {
    session,
    state,
    selected,
    page,
    playable,
    words: () => session.getClipGroups().map(({ id }) => page(id).step.target.targetId),
    selectWord: (position: number) =>
      session.selectStreamEntry(session.getClipGroups()[position]!.selectedId),
    /** Plays the selected page to its end, and gives its step id. */
    async watch() {
      await playable()
      // Taken before the reports, so the returned id is that of the watched page even if they move
      // the selection.
      const { stepId } = selected().step
      session.reportFirstFrame(stepId)
      session.reportPlaybackEnded(stepId)
      return stepId
    },
  }
}

export async function startSession(learner: Learner) {
  const feed = openSession(learner)
  await feed.session.start()
  return feed
}
