/*
 * Decides what covers a lesson while it opens, and measures how long the learner waits. A start
 * begins a display and a measurement, which then end separately: the display when the cover is
 * gone, the measurement when the page is usable, the opening fails or is cleared, or another one
 * starts. A single timer moves the phase on, and subscribers hear of it through the store.
 */
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { beginUserWait, type UserWait } from '@/lib/telemetry/monitoring'
import { captureProduct, productId } from '@/lib/reporting/productEvents'
import type { StageObserver } from './courseLessonQuery'

export const COURSE_ENTRY_TIMING = {
  /** A lesson that opens sooner shows no loader. */
  delay: 500,
  /** A loader that is gone sooner only flickers. */
  minimum: 1500,
  fadeIn: 500,
  fadeOut: 250,
  /** Whether a lesson that opens without the loader fades in from a blank cover. */
  fastFade: false,
}

/**
 * During 'grace' the loader isn't due yet. 'fast' occurs only with fastFade on, for a page that is
 * ready within the delay.
 */
export type CourseEntryPhase = 'grace' | 'visible' | 'leaving' | 'fast'

/**
 * shownAt stays null until the loader appears, which tells finish whether there is a minimum to
 * keep.
 */
type Display = { lessonId: string; shownAt: number | null; ready: boolean }
type Measurement = {
  lessonId: string
  attemptId: string
  wait: UserWait
  /**
   * Time since the wait began, not a clock time. Until it is set, interactive can't end the
   * measurement.
   */
  readyAt?: number
  webView?: { end?: () => void }
}

/** The wait between the tap on a lesson and its first card: what is shown, and how long it took. */
export class CourseEntryTransition {
  readonly #store = createSnapshotStore<{ phase: CourseEntryPhase | null }>({ phase: null })
  readonly subscribe = this.#store.subscribe
  readonly getPhase = () => this.#store.getSnapshot().phase

  #display: Display | undefined
  #measurement: Measurement | undefined
  #timer: ReturnType<typeof setTimeout> | undefined

  readonly start = (lessonId: string, attemptId: string = productId()): StageObserver => {
    // Ends the wait of an opening that this one replaces, which nothing could end later.
    this.#endMeasurement('cancelled')
    const wait = beginUserWait('course.open.duration', { attempt_id: attemptId })
    const measurement = (this.#measurement = { lessonId, attemptId, wait })
    captureProduct('lesson_open_requested', { lesson_id: lessonId, attempt_id: attemptId })

    // The timer's step writes shownAt into this same object, where finish reads it.
    const display: Display = (this.#display = { lessonId, shownAt: null, ready: false })
    this.#store.update({ phase: 'grace' })
    this.#after(COURSE_ENTRY_TIMING.delay, () => {
      display.shownAt = Date.now()
      this.#store.update({ phase: 'visible' })
    })
    // An observer kept from an earlier attempt does nothing once its measurement has been replaced
    // or ended.
    return (stage) => (this.#measurement === measurement ? wait.stage(stage) : undefined)
  }

  /** The page is ready, or the opening has failed. */
  readonly finish = (lessonId: string, ready: boolean, attemptId?: string): void => {
    const display = this.#display
    // A caller that names no attempt speaks for the current one. One that does is ignored once
    // that attempt's measurement is over.
    if (!this.#isAttempt(attemptId) || display?.lessonId !== lessonId) return
    if (!ready) {
      this.#endMeasurement('failed')
      return this.#hide()
    }
    // A second report would start the fade again and keep the cover longer.
    if (display.ready) return
    display.ready = true
    if (this.#measurement?.lessonId === lessonId) {
      this.#measurement.readyAt = this.#measurement.wait.elapsed()
      this.#measurement.wait.stage('reveal')
    }
    if (display.shownAt === null) {
      return COURSE_ENTRY_TIMING.fastFade ? this.#fadeOut('fast') : this.#hide()
    }
    // Shown at 500 and ready at 800, the loader has 500 + 1500 - 800 = 1200 ms to go.
    const remaining = display.shownAt + COURSE_ENTRY_TIMING.minimum - Date.now()
    if (remaining > 0) this.#after(remaining, () => this.#fadeOut('leaving'))
    else this.#fadeOut('leaving')
  }

  /** Nothing covers the page any more. */
  readonly interactive = (lessonId: string, attemptId?: string): void => {
    const measurement = this.#measurement
    const isReady = measurement?.lessonId === lessonId && measurement.readyAt !== undefined
    if (isReady && this.#isAttempt(attemptId)) this.#endMeasurement('ready')
  }

  readonly webViewEvent = (lessonId: string, event: string): void => {
    const measurement = this.#measurement
    if (measurement?.lessonId !== lessonId) return
    // The first load begins the stage and later loads leave it alone. Any other event ends it, or
    // does nothing if there was no load.
    if (event === 'load') measurement.webView ??= { end: measurement.wait.stage('webview') }
    else measurement.webView?.end?.()
  }

  readonly clear = (): void => {
    this.#endMeasurement('cancelled')
    this.#hide()
  }

  #isAttempt(attemptId: string | undefined): boolean {
    return attemptId === undefined || attemptId === this.#measurement?.attemptId
  }

  #endMeasurement(outcome: 'ready' | 'failed' | 'cancelled'): void {
    if (!this.#measurement) return
    const { lessonId, attemptId, wait, readyAt } = this.#measurement
    // Cleared before anything is reported, so that each measurement ends only once.
    this.#measurement = undefined
    if (outcome === 'ready')
      captureProduct('lesson_ready', { lesson_id: lessonId, attempt_id: attemptId })
    // A page ready at 800 and uncovered at 2250 waited 1450 ms for its reveal. The two times are
    // left out if the page never became ready.
    wait.finish({
      outcome,
      ...(readyAt !== undefined && {
        document_ready_ms: readyAt,
        reveal_wait_ms: wait.elapsed() - readyAt,
      }),
    })
  }

  #fadeOut(phase: 'leaving' | 'fast'): void {
    this.#store.update({ phase })
    this.#after(COURSE_ENTRY_TIMING.fadeOut, () => this.#hide())
  }

  #hide(): void {
    // Without this, a failure during the grace period would still bring up the loader afterwards.
    clearTimeout(this.#timer)
    this.#display = undefined
    this.#store.update({ phase: null })
  }

  /** There is one next step at a time. */
  #after(milliseconds: number, step: () => void): void {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(step, milliseconds)
  }
}
