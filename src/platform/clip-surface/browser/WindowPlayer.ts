import { holdMedia } from '../../clip-preparation/browser/holdMedia'
import type { ClipSurfaceConfiguration, ClipSurfaceEvents } from '../contract'
import { activePlayers } from '../activePlayers'
import type { MediaWindow } from '../activePlayers'
import { holdPatiently } from '../holdPatiently'
import { fitPicture } from './fitPicture'
import { returnMediaElement, takeMediaElement } from './mediaElements'
import { decodingFailure, requestFailure } from '../playbackFailure'
import { playWithSound } from './playWithSound'

type Controls = { active: boolean; paused: boolean; playbackRate: number }

const POSITION_INTERVAL_MS = 50
/** No timer is more exact than this. */
const END_TOLERANCE_MS = 4
/** How long a picture may stand still before the browser is helped on. */
const STANDSTILL_MS = 300

/** One video element that loops one window. While it isn't active, it waits decoded at the start. */
export class WindowPlayer {
  readonly #video = takeMediaElement()
  readonly #closed = new AbortController()
  readonly #events: () => ClipSurfaceEvents
  readonly #loops: boolean
  readonly #ownWindow: MediaWindow
  #window: MediaWindow
  #controls: Controls = { active: false, paused: false, playbackRate: 1 }
  #status: 'downloading' | 'opening' | 'ready' | 'finished' | 'failed' = 'downloading'
  /** There while the video is meant to play. */
  #run: AbortController | undefined
  #tick: ReturnType<typeof setTimeout> | undefined
  /** Where the picture was last seen to move, and how long it may stand there. */
  #progress = { seconds: 0, at: 0, patienceMs: STANDSTILL_MS }

  constructor(
    stage: HTMLElement,
    configuration: ClipSurfaceConfiguration,
    events: () => ClipSurfaceEvents,
  ) {
    this.#events = events
    this.#loops = 'endMs' in configuration
    const endMs = 'endMs' in configuration ? configuration.endMs : Infinity
    this.#ownWindow = this.#window = { startMs: configuration.startMs, endMs }

    const frame = stage.appendChild(document.createElement('div'))
    frame.append(this.#video)
    this.#onClose(() => frame.remove())
    Object.assign(this.#video, { playsInline: true, preload: 'auto', disableRemotePlayback: true })
    this.#listen(() => fitPicture(frame, this.#video, configuration))
    this.#load(configuration)
  }

  control(controls: Controls): void {
    const wasActive = this.#controls.active
    this.#controls = controls
    this.#video.defaultPlaybackRate = this.#video.playbackRate = controls.playbackRate
    this.#playOrPause()
    if (controls.active !== wasActive) this.#reportWaiting()
    if (controls.active) activePlayers.add(this)
    else if (wasActive) {
      activePlayers.delete(this)
      this.#window = this.#ownWindow
      if (this.#status === 'ready') this.#seek(this.#window.startMs)
    }
  }

  preview(window: MediaWindow, fromMs: number): void {
    if (this.#status !== 'ready') throw new Error('The clip is not ready.')
    this.#window = window
    this.#seek(fromMs)
  }

  close(): void {
    this.#closed.abort()
    activePlayers.delete(this)
    this.#playOrPause()
    returnMediaElement(this.#video)
  }

  #load(configuration: ClipSurfaceConfiguration): void {
    const media = holdPatiently(holdMedia, configuration, () => this.#controls.active)
    this.#onClose(media.release)
    this.#reportWaiting()
    const { signal } = this.#closed
    media.content.then(
      (bytes) => {
        if (signal.aborted) return
        this.#status = 'opening'
        this.#reportWaiting()
        const address = URL.createObjectURL(bytes)
        this.#onClose(() => URL.revokeObjectURL(address))
        this.#video.src = address
      },
      (error: unknown) => signal.aborted || this.#events().onFailure?.(requestFailure(error)),
    )
  }

  /** A missing download only matters to a learner who is there. */
  #reportWaiting(): void {
    const isMissed = this.#status === 'downloading' && this.#controls.active
    if (this.#status === 'downloading' || this.#status === 'opening')
      this.#events().onStatus?.({ state: isMissed ? 'buffering' : 'loading' })
  }

  #listen(fit: () => void): void {
    const video = this.#video
    const { signal } = this.#closed
    const on = (name: keyof HTMLVideoElementEventMap, listener: () => void) =>
      video.addEventListener(name, listener, { signal })
    on('loadedmetadata', () => {
      fit()
      // Also for a window that begins at 0: "seeked" then says that its first frame is decoded.
      this.#seek(this.#window.startMs)
    })
    on('seeked', () => this.#status === 'opening' && this.#becomeReady())
    on('ended', () => video.ended && this.#reachEnd())
    on('error', () => {
      this.#status = 'failed'
      this.#playOrPause()
      this.#events().onFailure?.(decodingFailure(video.error))
    })
    document.addEventListener('visibilitychange', () => this.#playOrPause(), { signal })
  }

  #becomeReady(): void {
    const { videoWidth: width, videoHeight: height, duration } = this.#video
    this.#status = 'ready'
    this.#events().onGeometry?.({ width, height })
    this.#events().onStatus?.({ state: 'ready', durationMs: Math.round(duration * 1000) })
    this.#events().onFirstFrame?.()
    this.#playOrPause()
  }

  #playOrPause(): void {
    const { active, paused } = this.#controls
    const isShown = active && !document.hidden && !this.#closed.signal.aborted
    const shouldPlay = isShown && !paused && this.#status === 'ready'
    if (shouldPlay === (this.#run !== undefined)) return
    if (shouldPlay) {
      this.#run = new AbortController()
      playWithSound(this.#video, this.#run.signal)
      this.#noteProgress()
      this.#followSoon()
    } else {
      this.#run?.abort()
      this.#run = undefined
      clearTimeout(this.#tick)
      this.#video.pause()
    }
  }

  /** The element's own "timeupdate" comes four times a second: too late for a window's end. */
  #followSoon(): void {
    const delayMs = Math.min(
      POSITION_INTERVAL_MS,
      this.#remainingMs() / this.#controls.playbackRate,
    )
    clearTimeout(this.#tick)
    this.#tick = setTimeout(() => this.#follow(), Math.max(END_TOLERANCE_MS, delayMs))
  }

  #follow(): void {
    this.#endStandstill()
    if (!this.#video.seeking) {
      if (this.#remainingMs() <= END_TOLERANCE_MS) this.#reachEnd()
      else this.#events().onPosition?.({ positionMs: Math.round(this.#video.currentTime * 1000) })
    }
    if (this.#run) this.#followSoon()
  }

  /**
   * Firefox can run out of decoded pictures and then wait for more of a file that it has whole. WebKit
   * on Linux may say that it plays, and stay at the start. A seek to where they stand lets both go on.
   * The wait before the next one doubles, so that a busy machine gets past it. Playwright 1.66 brings both
   * browsers: once the feed plays on in them without this, it can go.
   */
  #endStandstill(): void {
    const { currentTime, seeking, paused } = this.#video
    const { seconds, at, patienceMs } = this.#progress
    if (currentTime !== seconds) this.#noteProgress()
    else if (seeking || paused) this.#noteProgress(patienceMs)
    else if (performance.now() - at >= patienceMs) {
      this.#noteProgress(2 * patienceMs)
      this.#video.currentTime = currentTime
    }
  }

  #noteProgress(patienceMs = STANDSTILL_MS): void {
    this.#progress = { seconds: this.#video.currentTime, at: performance.now(), patienceMs }
  }

  #reachEnd(): void {
    if (this.#status !== 'ready') return
    if (this.#loops) {
      this.#seek(this.#window.startMs)
      // At the end of its file the element pauses by itself.
      if (this.#run && this.#video.paused) this.#video.play().catch(() => {})
    } else {
      this.#status = 'finished'
      this.#playOrPause()
    }
    this.#events().onLoop?.()
  }

  #remainingMs(): number {
    const { currentTime, duration } = this.#video
    return Math.min(this.#window.endMs, duration * 1000) - currentTime * 1000
  }

  #seek(positionMs: number): void {
    this.#video.currentTime = positionMs / 1000
  }

  #onClose(cleanUp: () => void): void {
    this.#closed.signal.addEventListener('abort', cleanUp)
  }
}
