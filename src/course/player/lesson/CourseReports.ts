import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import { debugLog, type DebugFields } from '@/lib/telemetry/debugLog'
import { captureFault, type FaultReport } from '@/lib/telemetry/monitoring'
import { captureProduct } from '@/lib/reporting/productEvents'
import { isWritten } from '@/lib/valueChecks'
import type { CourseGrade, PageRecord } from '../host/CoursePageChannel'

type Opening = { lesson: CourseEnvelope; buildId: string; attemptId: string | undefined }
type Fault = Omit<FaultReport, 'domain' | 'fingerprint'> & { variant?: unknown }

const LONGEST_MESSAGE = 200

/** What monitoring and product analytics hear of one opening of a lesson. */
export class CourseReports {
  readonly #opening: Opening
  readonly #tags: Record<string, string>
  readonly #graded = new Set<string>()
  #readySession: string | undefined

  constructor(opening: Opening) {
    const { lesson, buildId, attemptId } = opening
    this.#opening = opening
    this.#tags = {
      lesson_id: lesson.id,
      player_build: buildId,
      ...(attemptId && { attempt_id: attemptId }),
    }
  }

  log(event: string, fields?: DebugFields): void {
    debugLog('course_web', event, { lessonId: this.#opening.lesson.id, ...fields })
  }

  playerReady({ session, productGrading }: { session: string; productGrading: boolean }): void {
    const { lesson, attemptId } = this.#opening
    if (!attemptId || this.#readySession === session) return
    this.#readySession = session
    captureProduct('course_player_ready', {
      ...this.#tags,
      grading_supported: productGrading,
      has_exercises: lesson.cards.some(({ category }) => category === 'exercise'),
    })
  }

  graded({ card, correct, submissionId }: CourseGrade): void {
    const { lesson, attemptId } = this.#opening
    if (!attemptId || this.#graded.has(submissionId)) return
    this.#graded.add(submissionId)
    captureProduct('exercise_answer_graded', {
      ...this.#tags,
      producer: 'course_web',
      card_index: lesson.cards.indexOf(card) + 1,
      exercise_type: card.activity?.kind,
      correct,
      submission_id: submissionId,
    })
  }

  loadError({ code, description }: { code?: number; description?: string }): void {
    this.log('load_failed')
    this.#fault({
      code: 'webview_load_error',
      message: description || 'Course WebView load error',
      variant: code ?? 'unknown',
      tags: typeof code === 'number' ? { webview_code: code } : {},
    })
  }

  httpError(status: number): void {
    this.#fault({
      code: 'webview_http_error',
      message: `Course WebView HTTP ${status}`,
      variant: status,
      tags: { status },
    })
  }

  processTerminated(): void {
    this.#fault({
      code: 'webview_process_terminated',
      message: 'Course WKWebView content process terminated',
      level: 'fatal',
    })
  }

  renderProcessGone(didCrash: boolean): void {
    this.#fault({
      code: 'webview_render_process_gone',
      message: 'Course Android WebView render process gone',
      level: 'fatal',
      variant: didCrash,
      tags: { did_crash: didCrash },
    })
  }

  documentFailure({ message, tag, line }: PageRecord): void {
    this.log('document_failed')
    this.#fault({
      code: 'document_failure',
      message: isWritten(message)
        ? message.trim().slice(0, LONGEST_MESSAGE)
        : 'Course document reported failure',
      variant: typeof tag === 'string' ? tag : 'document',
      extra: { ...(typeof tag === 'string' && { tag }), ...(typeof line === 'number' && { line }) },
    })
  }

  /** `variant` keeps faults of one code apart. */
  #fault({ variant, tags, ...fault }: Fault): void {
    const fingerprint = ['course', fault.code, ...(variant === undefined ? [] : [String(variant)])]
    captureFault({ ...fault, domain: 'course', fingerprint, tags: { ...this.#tags, ...tags } })
  }
}
