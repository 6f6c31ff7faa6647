import { errorText } from '@/lib/errors/errorText'
import { keepClipMaterials } from '@/lib/replica/trimClipMaterials'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { debugFail } from '@/lib/telemetry/debugLog'
import { captureProduct } from '@/lib/reporting/productEvents'
import { crypto } from '@/platform/crypto'
import { recordRecallAnswer } from '../recallAnswers'
import { clearRecallCheckpoint, saveRecallCheckpoint } from '../recallCheckpointStore'
import { changeRecall, type RecallAction, type RecallSession } from '../recallSession'
import { isQuestionOpen, taskIdOfPage } from './recallPages'

/** All that has to be the same when a save is tried again, so that it counts once. */
type Answer = {
  taskId: string
  eventId: string
  action: Extract<RecallAction, { kind: 'answer' }> & { recalled: boolean }
}

type RunState = {
  /** Takes the place of the prepared session, from the first action on. */
  working?: RecallSession
  save: 'idle' | 'saving' | 'failed'
  completed: boolean
  /** The page on which the learner tried to go on without an answer. */
  skipPageId?: string
  /** The selected page of each question's row, by task id. */
  selectedPages: Readonly<Record<string, string | undefined>>
}

type Surroundings = {
  prepared: RecallSession | undefined
  /** The learner sees the feed. */
  active: boolean
  onCompleted: () => void
}

/** The learner's way through the session of one request. Answers are saved one by one, in order. */
export class RecallRun {
  readonly #spaceId: string
  readonly #limit: number | null
  readonly #store = createSnapshotStore<RunState>({
    save: 'idle',
    completed: false,
    selectedPages: {},
  })
  #surroundings: Surroundings | undefined
  /** Outlasts the notice of its failure, which a look at another page takes away. */
  #lastTried: Answer | undefined

  readonly getSnapshot = this.#store.getSnapshot
  readonly subscribe = this.#store.subscribe

  constructor(spaceId: string, limit: number | null) {
    this.#spaceId = spaceId
    this.#limit = limit
  }

  /** Between the returned function and the next call, the run takes no action and no result. */
  attach(surroundings: Surroundings): () => void {
    this.#surroundings = surroundings
    const releaseMaterials = keepClipMaterials(
      () => this.#session()?.items.map(({ task }) => task.clipId) ?? [],
    )
    return () => {
      releaseMaterials()
      this.#surroundings = undefined
    }
  }

  readonly claim = (recalled: boolean): void => void this.#take({ kind: 'draft', recalled })

  readonly undoWrong = (): void => this.claim(false)

  /** Commits the draft, if there is one, and moves on. */
  readonly next = async (): Promise<void> => {
    const session = this.#readySession()
    if (!session) return
    const { items, index, draft } = session
    const item = items[index]
    if (item && draft?.index === index) {
      await this.#commit(this.#answerTo(item.task.id, draft.recalled))
    }
    this.#moveOn()
  }

  readonly retrySave = async (): Promise<void> => {
    if (this.getSnapshot().save === 'failed' && this.#lastTried) await this.#commit(this.#lastTried)
  }

  /** The learner has tried to swipe forward on this page. */
  readonly requestAdvance = (pageId: string): void => {
    const session = this.#readySession()
    if (!session || session.items[session.index]?.task.id !== taskIdOfPage(pageId)) return
    if (isQuestionOpen(session, session.index)) void this.next()
    else this.#store.update({ skipPageId: pageId })
  }

  readonly cancelSkip = (): void => this.#store.update({ skipPageId: undefined })

  readonly confirmSkip = (): void => {
    const session = this.#readySession()
    const { skipPageId } = this.getSnapshot()
    if (!skipPageId || session?.items[session.index]?.task.id !== skipPageId) return
    this.cancelSkip()
    const skipped = this.#take({ kind: 'answer', recalled: null, at: new Date().toISOString() })
    if (!skipped) return
    void saveRecallCheckpoint(this.#spaceId, skipped, this.#limit)
    this.#moveOn()
  }

  /** The pager has come to this page: an earlier question, or a further example. */
  readonly select = (pageId: string): void => {
    const session = this.#session()
    const taskId = taskIdOfPage(pageId)
    const index = session?.items.findIndex(({ task }) => task.id === taskId) ?? -1
    const isQuestion = pageId === taskId
    if (!session || index < 0 || !(isQuestion || isQuestionOpen(session, index))) return
    this.#store.update({ selectedPages: { ...this.getSnapshot().selectedPages, [taskId]: pageId } })
    if (isQuestion || index !== session.index) this.#take({ kind: 'view', index })
  }

  #session(): RecallSession | undefined {
    return this.getSnapshot().working ?? this.#surroundings?.prepared
  }

  /** The session, while it takes actions. */
  #readySession(): RecallSession | undefined {
    const { completed, save } = this.getSnapshot()
    const isReady = this.#surroundings?.active && !completed && save !== 'saving'
    return isReady ? this.#session() : undefined
  }

  /** The session after the action, or nothing when that is refused. */
  #after(action: RecallAction): RecallSession | undefined {
    const session = this.#readySession()
    const changed = session && changeRecall(session, action)
    return changed === session ? undefined : changed
  }

  #take(action: RecallAction): RecallSession | undefined {
    const working = this.#after(action)
    if (working) this.#store.update({ working, save: 'idle' })
    return working
  }

  /** Going on after a failed save is the same as trying it again. */
  #answerTo(taskId: string, recalled: boolean): Answer {
    const tried = this.#lastTried
    if (tried?.taskId === taskId && tried.action.recalled === recalled) return tried
    const requeueTaskId = recalled ? undefined : newTaskId()
    const action = {
      kind: 'answer',
      recalled,
      at: new Date().toISOString(),
      requeueTaskId,
    } as const
    return { taskId, eventId: crypto.randomUuid(), action }
  }

  async #commit(answer: Answer): Promise<void> {
    const { action, eventId } = answer
    const working = this.#after(action)
    const item = working?.items[working.index]
    if (!working || !item) return
    this.#lastTried = answer
    this.#store.update({ save: 'saving' })
    try {
      await recordRecallAnswer(this.#spaceId, item, action, eventId)
    } catch (error) {
      debugFail('recall', 'answer save failed', { reason: errorText(error) })
      return this.#store.update({ save: 'failed' })
    }
    this.#store.update({ working, save: 'idle' })
    // A round that was left has cleared its checkpoint, and must not write another.
    if (!this.#surroundings) return
    captureProduct('review_answer_recorded', { recalled: action.recalled }, eventId)
    void saveRecallCheckpoint(this.#spaceId, working, this.#limit)
  }

  /**
   * Goes on to the next question, or ends the session. Does nothing before the question is
   * answered.
   */
  #moveOn(): void {
    const session = this.#readySession()
    if (!session?.responses[session.index]) return
    if (session.index < session.items.length - 1) return void this.#take({ kind: 'next' })
    this.#store.update({ completed: true, save: 'idle', skipPageId: undefined })
    void clearRecallCheckpoint(this.#spaceId)
    this.#surroundings?.onCompleted()
  }
}

/** Has the same form as the digests that name the first questions. */
const newTaskId = () =>
  (crypto.randomUuid() + crypto.randomUuid()).replaceAll('-', '').toLowerCase()
