import { PlaybackWindowConflictError } from '@/lib/actions/playbackWindow'
import { errorMessage } from '@/lib/errors/errorMessage'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { playbackEdgeBoost } from '@/ui/clip-geometry/clipGeometry'
import { PLAYBACK_WINDOW_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { createBoundaryFeedback } from '@/ui/haptics'
import type { HapticEmitter, HapticScope } from '@/ui/haptics'
import { toMs } from './timelineScale'

export type Span = { startMs: number; endMs: number }

export type WindowEditState = {
  /** What the server has. */
  committed: Span
  window: Span
  /** The moment under the centre line. */
  scrollMs: number
  activity: 'idle' | 'drag' | 'save' | 'restore'
  saved: boolean
  error: string | null
  /** The error is that of a save, and its dialog is open. */
  showsFailure: boolean
}

/** The clip that is trimmed, and the player that shows it. */
export type EditedClip = {
  /** The saved window when the editor opens. Later changes are not followed. */
  startMs: number
  endMs: number
  durationMs: number
  onPreview: (startMs: number, endMs: number, positionMs: number) => unknown
  onPause: () => void
  /** Fails with a `PlaybackWindowConflictError` when the server's window isn't the expected one. */
  onCommit: (startMs: number, endMs: number, fromStartMs: number, fromEndMs: number) => unknown
  onClose: () => void
}

type Host = EditedClip & { haptics: HapticScope; viewWidth: number }

type Drag = {
  /** Without one, the finger scrolls the timeline. */
  handle: keyof Span | null
  /** From the finger to the held edge. */
  grabMs: number
  from: { x: number; scrollMs: number }
  x: number
  emitter: HapticEmitter
  boundary: ReturnType<typeof createBoundaryFeedback>
  boundaryHits: number
  frame?: number
}

const { ear, edgeZone, previewStepMs } = PLAYBACK_WINDOW_PRESENTATION
const SHORTEST_WINDOW_MS = toMs(1)
const EDGE_SCROLL_PIXELS = 5

export const isDirty = ({ window, committed }: WindowEditState) =>
  window.startMs !== committed.startMs || window.endMs !== committed.endMs

export const timelineDuration = ({ durationMs, endMs }: EditedClip) =>
  Math.max(durationMs, endMs, 1)

/** One editing session. Touches and animation frames find here what is current, without a redraw. */
export class WindowEdit {
  readonly store
  #host: Host
  #drag: Drag | null = null
  #previewedMs = -1

  constructor(host: Host) {
    this.#host = host
    const window = { startMs: host.startMs, endMs: host.endMs }
    this.store = createSnapshotStore<WindowEditState>({
      committed: window,
      window,
      scrollMs: (window.startMs + window.endMs) / 2,
      activity: 'idle',
      saved: false,
      error: null,
      showsFailure: false,
    })
  }

  get #state() {
    return this.store.getSnapshot()
  }

  setHost(host: Host): void {
    this.#host = host
  }

  follow(playheadMs: number): void {
    if (!this.#drag) this.#scrollTo(playheadMs)
  }

  touchDown(x: number): void {
    const { window, scrollMs, activity } = this.#state
    if (activity !== 'idle') return
    this.#host.onPause()
    const at = this.#timeAt(x)
    const isOnEar = (distanceMs: number) => distanceMs >= 0 && distanceMs <= toMs(ear)
    const handle = isOnEar(window.startMs - at)
      ? 'startMs'
      : isOnEar(at - window.endMs)
        ? 'endMs'
        : null
    const drag: Drag = {
      handle,
      grabMs: handle ? window[handle] - at : 0,
      from: { x, scrollMs },
      x,
      emitter: this.#host.haptics.capture(),
      boundary: createBoundaryFeedback(),
      boundaryHits: 0,
    }
    this.#drag = drag
    this.store.update({ activity: 'drag' })
    if (handle) this.#scrollAtEdges(drag, handle)
  }

  touchMove(x: number): void {
    const drag = this.#drag
    if (!drag) return
    drag.x = x
    if (drag.handle) return this.#moveHandle(drag, drag.handle, this.#timeAt(x) + drag.grabMs)
    this.#scrollTo(drag.from.scrollMs - toMs(x - drag.from.x))
    this.#previewIfMoved(this.#state.scrollMs)
  }

  release(): void {
    const handle = this.#drag?.handle
    this.endDrag()
    if (!handle) return
    const edgeMs = this.#state.window[handle]
    this.#scrollTo(edgeMs)
    void this.#preview(edgeMs)
  }

  endDrag(): void {
    if (!this.#drag) return
    if (this.#drag.frame !== undefined) cancelAnimationFrame(this.#drag.frame)
    this.#drag = null
    this.store.update({ activity: 'idle' })
  }

  async save(): Promise<void> {
    const { window, committed, activity } = this.#state
    if (activity !== 'idle' || !isDirty(this.#state)) return
    const emitter = this.#begin('save')
    try {
      await this.#host.onCommit(window.startMs, window.endMs, committed.startMs, committed.endMs)
      this.store.update({ activity: 'idle', committed: window, saved: true })
      emitter.emit('success')
    } catch (error) {
      const current = error instanceof PlaybackWindowConflictError ? error.current : undefined
      const { startMs, endMs } = current ?? committed
      // The handles stay where they are: their work isn't lost, and shows as unsaved.
      this.store.update({ committed: { startMs, endMs } })
      await this.#previewCommitted().catch(() => {})
      const message = errorMessage(error, '无法保存片段范围，请重试。')
      this.store.update({ activity: 'idle', error: message, showsFailure: true })
      emitter.emit('reject')
    }
  }

  /** The clip must play its saved window again before the editor may go. */
  async restore({ thenClose }: { thenClose: boolean }): Promise<void> {
    const { committed, activity } = this.#state
    if (activity !== 'idle') return
    const emitter = this.#begin('restore')
    try {
      await this.#previewCommitted()
    } catch (error) {
      this.store.update({ activity: 'idle', error: errorMessage(error, '播放失败，请重试。') })
      emitter.emit('reject')
      return
    }
    this.#previewedMs = committed.startMs
    this.store.update({ activity: 'idle', window: committed, scrollMs: committed.startMs })
    emitter.emit('action')
    if (thenClose) this.#host.onClose()
  }

  dismissFailure(): void {
    this.store.update({ showsFailure: false })
  }

  #begin(activity: 'save' | 'restore'): HapticEmitter {
    this.store.update({ activity, saved: false, error: null, showsFailure: false })
    this.#host.onPause()
    return this.#host.haptics.capture()
  }

  #timeAt(x: number): number {
    return this.#state.scrollMs + toMs(x - this.#host.viewWidth / 2)
  }

  #scrollTo(ms: number): void {
    this.store.update({ scrollMs: Math.min(Math.max(0, ms), timelineDuration(this.#host)) })
  }

  #moveHandle(drag: Drag, handle: keyof Span, wantedMs: number): void {
    const { window } = this.#state
    const [lowest, highest] =
      handle === 'startMs'
        ? [0, Math.max(0, window.endMs - SHORTEST_WINDOW_MS)]
        : [window.startMs + SHORTEST_WINDOW_MS, timelineDuration(this.#host)]
    const pinnedAt = wantedMs <= lowest ? 'start' : wantedMs >= highest ? 'end' : null
    drag.boundary.enter(pinnedAt, () =>
      drag.emitter.emit('boundary', `boundary-${++drag.boundaryHits}`),
    )
    const edgeMs = Math.round(Math.min(Math.max(lowest, wantedMs), highest))
    if (edgeMs !== window[handle]) {
      this.store.update({ window: { ...window, [handle]: edgeMs }, saved: false, error: null })
    }
    this.#previewIfMoved(edgeMs)
  }

  /** Near an edge of the view the timeline runs, and the handle stays under the finger. */
  #scrollAtEdges(drag: Drag, handle: keyof Span): void {
    drag.frame = requestAnimationFrame(() => {
      const [direction, distance] =
        drag.x <= edgeZone ? [-1, drag.x] : [1, this.#host.viewWidth - drag.x]
      if (distance <= edgeZone) {
        const stepMs = toMs(direction * EDGE_SCROLL_PIXELS * playbackEdgeBoost(distance))
        this.#scrollTo(this.#state.scrollMs + stepMs)
        this.#moveHandle(drag, handle, this.#state.window[handle] + stepMs)
      }
      this.#scrollAtEdges(drag, handle)
    })
  }

  #previewIfMoved(positionMs: number): void {
    if (Math.abs(positionMs - this.#previewedMs) >= previewStepMs) void this.#preview(positionMs)
  }

  async #preview(positionMs: number): Promise<void> {
    const { startMs, endMs } = this.#state.window
    this.#previewedMs = positionMs
    try {
      await this.#host.onPreview(startMs, endMs, positionMs)
    } catch (error) {
      this.store.update({ error: errorMessage(error, '播放失败，请重试。') })
    }
  }

  async #previewCommitted(): Promise<void> {
    const { startMs, endMs } = this.#state.committed
    await this.#host.onPreview(startMs, endMs, startMs)
  }
}
