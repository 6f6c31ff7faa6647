import type { CourseCard } from '@/course/model/CourseCard'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import {
  COURSE_HOST_VERSION,
  parseHostRequest,
  type CourseHostRequest,
} from '@/course/model/courseHost'
import { errorText } from '@/lib/errors/errorText'
import { asRecord, isFilled } from '@/lib/valueChecks'
import { crypto } from '@/platform/crypto'
import { deliveryScript } from './pageScripts'
import type { CourseEnvironment, CourseHostRecord } from './protocol'

export type PageRecord = Record<string, unknown>
export type CourseGrade = { card: CourseCard; correct: boolean; submissionId: string }

/** What the application does with what the page says in the current session. */
export type PageListener = {
  /** The page has loaded, perhaps anew. Gives what it is to run with. */
  onReady(): Omit<CourseEnvironment, 'session'>
  /** Without a card, the lesson is at its end. */
  onRendered(rendered: {
    card: CourseCard | undefined
    session: string
    productGrading: boolean
  }): void
  onGrade(grade: CourseGrade): void
  onVideo(message: PageRecord): void
  onFeedback(cue: unknown): void
  /** How far the learner has come. A page that is loaded again needs it. */
  onRun(run: unknown): void
  onDocumentFailure(failure: PageRecord): void
  /** The page has broken the protocol. */
  onViolation(): void
  execute(request: CourseHostRequest): Promise<unknown>
}

const MOST_REQUESTS = 10_001

/** Decodes what the lesson page says, keeps its sessions apart, and answers its requests. */
export class CoursePageChannel {
  readonly #lesson: CourseEnvelope
  readonly #inject: (script: string) => void
  /** A request that comes again gets the outcome of the first. */
  readonly #outcomes = new Map<string, Promise<unknown>>()
  #session: string

  /** No page can know the first session, so nothing it says counts before its "ready". */
  constructor(lesson: CourseEnvelope, firstSession: string, inject: (script: string) => void) {
    this.#lesson = lesson
    this.#session = firstSession
    this.#inject = inject
  }

  get session(): string {
    return this.#session
  }

  send(record: CourseHostRecord): void {
    this.#inject(deliveryScript(record))
  }

  receive(text: string, listener: PageListener): void {
    try {
      this.#decode(text, listener)
    } catch {
      listener.onViolation()
    }
  }

  #decode(text: string, listener: PageListener): void {
    const record = asRecord(JSON.parse(text))
    const type = record.version === COURSE_HOST_VERSION ? record.type : undefined
    if (type === 'ready') return this.#openSession(listener)
    const isCurrent = record.session === this.#session
    if (!isCurrent && isFilled(record.session)) return
    switch (type) {
      case 'failure':
        return listener.onDocumentFailure(record)
      case 'course-grade':
        return isCurrent ? this.#grade(record, listener) : undefined
      case 'course-video':
        return isCurrent ? listener.onVideo(record) : undefined
      case 'course-feedback':
        return isCurrent ? listener.onFeedback(record.cue) : undefined
      case 'rendered':
        return isCurrent ? this.#rendered(record, listener) : undefined
    }
    // A request may have any other type, also this one.
    if (type === 'run' && isCurrent && record.method === undefined)
      listener.onRun(record.run ?? null)
    else this.#answer(parseHostRequest(text, this.#session), listener)
  }

  #openSession(listener: PageListener): void {
    const environment = listener.onReady()
    this.#session = crypto.randomUuid()
    this.#outcomes.clear()
    this.send({ type: 'init', environment: { ...environment, session: this.#session } })
  }

  #grade({ cardId, correct, submission }: PageRecord, listener: PageListener): void {
    const card = this.#card(cardId)
    const isCounted =
      typeof submission === 'number' && Number.isSafeInteger(submission) && submission >= 1
    if (card?.category !== 'exercise' || typeof correct !== 'boolean' || !isCounted) return
    listener.onGrade({ card, correct, submissionId: `${this.#session}:${submission}` })
  }

  #rendered({ lessonId, cardId, productGrading }: PageRecord, listener: PageListener): void {
    const card = this.#card(cardId)
    if (lessonId !== this.#lesson.id || (!card && cardId !== null)) return
    listener.onRendered({ card, session: this.#session, productGrading: productGrading === true })
  }

  #answer(request: CourseHostRequest, listener: PageListener): void {
    const { session, id } = request
    const reply = (outcome: { result: unknown } | { error: string }) => {
      if (session === this.#session) this.send({ session, id, ...outcome })
    }
    // Its chunks are large, and reading one again does no harm.
    const outcome =
      request.method === 'exit-fox'
        ? listener.execute(request)
        : this.#executeOnce(request, listener)
    outcome.then(
      (result) => reply({ result: result ?? null }),
      (error: unknown) => reply({ error: errorText(error) }),
    )
  }

  #executeOnce(request: CourseHostRequest, listener: PageListener): Promise<unknown> {
    const known = this.#outcomes.get(request.id)
    if (known) return known
    if (this.#outcomes.size >= MOST_REQUESTS) throw new Error('Too many course messages')
    const outcome = listener.execute(request)
    this.#outcomes.set(request.id, outcome)
    return outcome
  }

  #card(cardId: unknown): CourseCard | undefined {
    return this.#lesson.cards.find(({ id }) => id === cardId)
  }
}
