import { createVideoPlayer } from 'expo-video'
import type { VideoPlayer } from 'expo-video'
import type { NativePlaybackError } from '@/lib/nativePlaybackError'
import { appState } from '../../app-state'
import { discardMedia, holdMedia } from '../../clip-preparation/phone/holdMedia'
import { activePlayers } from '../activePlayers'
import type { MediaWindow } from '../activePlayers'
import type { ClipSurfaceConfiguration, ClipSurfaceEvents } from '../contract'
import { holdPatiently } from '../holdPatiently'
import { requestFailure } from '../playbackFailure'
import { PauseWatch } from './PauseWatch'
import { POSITION_INTERVAL_MS, WindowWatch } from './WindowWatch'

type Controls = {
  active: boolean
  paused: boolean
  playbackRate: number
  /** How many swipes away from the shown page it lies. */
  distance: number
}

/** A player can keep its first frame or the picture's size to itself. It then plays without. */
const PATIENCE_MS = 1500
/** The file is on the device: nothing is gained by reading far ahead before it plays on. */
const BUFFERING = { minBufferForPlayback: 0.1 }

/**
 * With each player goes a decoder. An iPhone refuses more than about 16 of those, and a cheap phone has
 * only a few. These are enough for the clip in view, and for whatever the next swipe brings.
 */
const MOST_PLAYERS = 5

const videos = new Set<LoopedVideo>()

/** One player that loops one window. While it is near the shown page, it waits decoded at the start. */
export class LoopedVideo {
  readonly #configuration: ClipSurfaceConfiguration
  readonly #events: () => ClipSurfaceEvents
  readonly #show: (player: VideoPlayer | undefined) => void
  readonly #ownWindow: MediaWindow
  /** Ends what `#begin` has begun. */
  #cleanUps: (() => void)[] = []
  readonly #unsubscribe = appState.subscribe(() => this.#followAppState())
  #window: MediaWindow
  #player: VideoPlayer | undefined
  #controls: Controls = { active: false, paused: false, playbackRate: 1, distance: 0 }
  /** What is "aside" begins anew when it comes into view, and what is "far" when it comes near. */
  #status:
    'downloading' | 'opening' | 'ready' | 'finished' | 'far' | 'aside' | 'failed' | 'closed' =
    'downloading'
  #hasBegunAnew = false
  #knowsPicture = false
  #hasFrame = false
  #patience: ReturnType<typeof setTimeout> | undefined
  #isRunning = false
  /** Somebody else has paused it. */
  #isHeld = false
  #pauses: PauseWatch | undefined
  #watch = new WindowWatch(() => this.#reachEnd())

  /** `show` gets the player while there is something to draw. */
  constructor(
    configuration: ClipSurfaceConfiguration,
    events: () => ClipSurfaceEvents,
    show: (player: VideoPlayer | undefined) => void,
  ) {
    this.#configuration = configuration
    this.#events = events
    this.#show = show
    const endMs = 'endMs' in configuration ? configuration.endMs : Infinity
    this.#ownWindow = this.#window = { startMs: configuration.startMs, endMs }
    videos.add(this)
    this.#begin()
  }

  control(controls: Controls): void {
    const { active: wasActive, playbackRate: hadRate, distance: wasAway } = this.#controls
    this.#controls = controls
    if (controls.active !== wasActive || controls.distance !== wasAway) void sharePlayers()
    if (controls.paused || controls.active !== wasActive) this.#isHeld = false
    // An iPhone's player takes a new rate as the wish to play.
    if (this.#isRunning && controls.playbackRate !== hadRate) {
      this.#player!.playbackRate = controls.playbackRate
    }
    this.#playOrPause()
    if (this.#status === 'aside' && this.#isInView) this.#begin()
    else if (controls.active !== wasActive) this.#reportWaiting()
    if (controls.active) activePlayers.add(this)
    else if (wasActive) {
      activePlayers.delete(this)
      this.#hasBegunAnew = false
      this.#window = this.#ownWindow
      if (this.#status === 'ready') this.#seek(this.#window.startMs)
    }
  }

  preview(window: MediaWindow, fromMs: number): void {
    if (this.#status !== 'ready') throw new Error('The clip is not ready.')
    this.#window = window
    this.#seek(fromMs)
  }

  /** It may still wait for that sound, so its owner has to know. */
  pauseFromOutside(): void {
    if (this.#isInView) this.#events().onOutsidePause?.({ paused: true })
  }

  /** The view draws the first frame. */
  frameIsShown(): void {
    this.#hasFrame = true
    this.#getReady()
  }

  close(): void {
    activePlayers.delete(this)
    videos.delete(this)
    this.#unsubscribe()
    this.#end('closed')
    void sharePlayers()
  }

  /** Smaller for what needs its player more. */
  get remoteness(): number {
    return this.#controls.active ? -1 : this.#controls.distance
  }

  /** Whether it is among those that may have a player. */
  setNear(isNear: boolean): void {
    if (isNear && this.#status === 'far') this.#begin()
    else if (!isNear && this.#hasPlayer) this.#end('far')
  }

  get #hasPlayer(): boolean {
    return ['opening', 'ready', 'finished'].includes(this.#status)
  }

  get #isInView(): boolean {
    return this.#controls.active && appState.current() === 'active'
  }

  #followAppState(): void {
    this.#isHeld = false // whatever it was, it is over when the learner returns
    this.#hasBegunAnew = false // other applications may have needed the decoders
    if (this.#status === 'aside' && this.#isInView) this.#begin()
    this.#playOrPause()
  }

  #begin(): void {
    this.#status = 'downloading'
    this.#reportWaiting()
    const media = holdPatiently(holdMedia, this.#configuration, () => this.#isInView)
    let isOver = false
    this.#cleanUps = [media.release, () => (isOver = true)]
    media.content.then(
      (file) => isOver || this.#open(file),
      (error: unknown) => isOver || this.#fail(requestFailure(error)),
    )
  }

  /** Gives back all that it holds. */
  #end(status: 'far' | 'aside' | 'closed'): void {
    this.#status = status
    this.#playOrPause()
    this.#show(undefined)
    for (const cleanUp of this.#cleanUps.reverse()) cleanUp()
    this.#cleanUps = []
  }

  #open(uri: string): void {
    if (!nearestVideos().includes(this)) return this.#end('far')
    const player = createVideoPlayer({ uri })
    this.#player = player
    this.#pauses = new PauseWatch(player, (event) => this.#obey(event))
    this.#status = 'opening'
    this.#hasFrame = this.#knowsPicture = false
    this.#patience = undefined
    this.#reportWaiting()
    this.#watch = new WindowWatch(() => this.#reachEnd())
    this.#seek(this.#window.startMs) // before it has loaded, this is where it begins
    player.preservesPitch = true // not so by itself on Android
    player.bufferOptions = BUFFERING
    // On Android it keeps the screen on until it has played and stopped, so also while it waits.
    player.keepScreenOnWhilePlaying = false
    const listeners = [
      // On Android before the first frame, on an iPhone after it.
      player.addListener('sourceLoad', ({ availableVideoTracks: [track] }) => {
        if (track) this.#events().onGeometry?.(track.size)
        this.#knowsPicture = track !== undefined
        this.#getReady()
      }),
      player.addListener('playingChange', ({ isPlaying }) => {
        if (!isPlaying) this.#watch.rest() // or the next loop would start it again
        this.#pauses?.hear(isPlaying)
      }),
      player.addListener('timeUpdate', ({ currentTime }) => this.#follow(currentTime * 1000)),
      player.addListener('playToEnd', () => {
        if (!this.#watch.isJumpingBack) this.#reachEnd()
        // It has met the file's end on its way back from there, and may have paused.
        else if (this.#isRunning) player.play()
      }),
      player.addListener('statusChange', ({ status }) => {
        if (status === 'error') this.#failToDecode()
        else if (status === 'readyToPlay') this.#getReady()
      }),
    ]
    this.#cleanUps.push(() => {
      clearTimeout(this.#patience)
      for (const listener of listeners) listener.remove()
      player.release()
    })
    this.#show(player)
  }

  /** The clip that is in view has the first right to a decoder. */
  #failToDecode(): void {
    // Without the player's message: it may hold an address.
    if (!this.#isInView || this.#hasBegunAnew) {
      if (this.#isInView) discardMedia(this.#configuration.uri)
      return this.#fail({ domain: 'MediaError', causes: [] })
    }
    this.#hasBegunAnew = true
    for (const video of videos) if (video.#hasPlayer && !video.#controls.active) video.#end('aside')
    this.#end('aside')
    this.#begin()
  }

  #fail(failure: NativePlaybackError): void {
    // Of a refusal its owner has to hear at once, to get another ticket. All else may have passed
    // until the clip is seen.
    const isRefused = failure.httpStatus === 401 || failure.httpStatus === 403
    if (!this.#isInView && !isRefused) return this.#end('aside')
    this.#status = 'failed'
    this.#playOrPause()
    this.#events().onFailure?.(failure)
  }

  /** A missing download only matters to a learner who is there. */
  #reportWaiting(): void {
    const isMissed = this.#status === 'downloading' && this.#controls.active
    if (this.#status === 'downloading' || this.#status === 'opening')
      this.#events().onStatus?.({ state: isMissed ? 'buffering' : 'loading' })
  }

  /** Each sign of life of the player. */
  #getReady(): void {
    if (this.#status !== 'opening') return
    if (this.#hasFrame && this.#knowsPicture) this.#becomeReady()
    else this.#patience ??= setTimeout(() => this.#becomeReady(), PATIENCE_MS)
  }

  #becomeReady(): void {
    if (this.#status !== 'opening') return
    clearTimeout(this.#patience)
    const durationMs = Math.round(this.#player!.duration * 1000)
    this.#status = 'ready'
    this.#events().onStatus?.({ state: 'ready', durationMs })
    this.#events().onFirstFrame?.()
    this.#playOrPause()
  }

  #playOrPause(): void {
    const { paused, playbackRate } = this.#controls
    const isWanted = this.#isInView && !paused && !this.#isHeld
    const shouldPlay = isWanted && this.#status === 'ready'
    if (shouldPlay === this.#isRunning) return
    this.#isRunning = shouldPlay
    this.#pauses?.expect(shouldPlay)
    const player = this.#player!
    if (shouldPlay) {
      player.playbackRate = playbackRate
      // For a notification's sound, `expo-video` 58 halves it on Android 7, and leaves it so.
      player.volume = 1
      player.keepScreenOnWhilePlaying = true
      player.play()
      player.timeUpdateEventInterval = POSITION_INTERVAL_MS / 1000
    } else {
      this.#watch.rest()
      player.timeUpdateEventInterval = 0
      player.pause()
      player.keepScreenOnWhilePlaying = false
    }
  }

  #obey({ paused }: { paused: boolean }): void {
    if (!this.#isInView || this.#status !== 'ready') return
    this.#isHeld = paused
    this.#playOrPause()
    this.#events().onOutsidePause?.({ paused })
  }

  #follow(positionMs: number): void {
    if (!this.#isRunning) return
    const window = { endMs: this.#window.endMs, rate: this.#controls.playbackRate }
    if (this.#watch.follow(positionMs, window))
      this.#events().onPosition?.({ positionMs: Math.round(positionMs) })
  }

  #reachEnd(): void {
    if (this.#status !== 'ready') return
    if ('endMs' in this.#configuration) {
      this.#seek(this.#window.startMs)
      // At the end of its file a player may pause by itself.
      if (this.#isRunning) this.#player!.play()
    } else {
      this.#status = 'finished'
      this.#playOrPause()
    }
    this.#events().onLoop?.()
  }

  #seek(toMs: number): void {
    this.#watch.jump(toMs)
    this.#player!.currentTime = toMs / 1000
  }
}

/** Of those that are equally near, the newest: an older one may belong to a covered screen. */
const nearestVideos = (): LoopedVideo[] =>
  [...videos]
    .reverse()
    .sort((one, other) => one.remoteness - other.remoteness)
    .slice(0, MOST_PLAYERS)

async function sharePlayers(): Promise<void> {
  await undefined // all surfaces are told of a swipe one after the other
  const nearest = nearestVideos()
  for (const video of videos) if (!nearest.includes(video)) video.setNear(false)
  for (const video of nearest) video.setNear(true)
}
