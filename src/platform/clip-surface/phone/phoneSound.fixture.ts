// What an iPhone and Android do with sound, in the order in which they do it, after the native sources
// of `expo-audio` 58 and `expo-video` 58. Only what the application has stumbled over.

type Listener = (event: object) => void

export const phone = {
  os: 'ios',
  players: new Set<Player>(),
  newestClip: undefined as Clip | undefined,
}

class Player {
  playing = false
  readonly #listeners = new Map<string, Listener>()

  constructor() {
    phone.players.add(this)
  }
  addListener(name: string, listener: Listener) {
    this.#listeners.set(name, listener)
    return { remove: () => this.#listeners.delete(name) }
  }
  /** The script hears of it a little later, when more may have happened. */
  tell(name: string, event = {}): void {
    setTimeout(() => this.#listeners.get(name)?.(event), 1)
  }
  turn(playing: boolean): void {
    if (playing === this.playing) return
    this.playing = playing
    this.onTurn()
  }
  onTurn(): void {}
  play(): void {
    this.turn(true)
  }
  pause(): void {
    this.turn(false)
  }
  release(): void {
    this.#listeners.clear()
    this.playing = false
    phone.players.delete(this)
  }
}

class Clip extends Player {
  readonly duration = 5
  status = 'readyToPlay'
  bufferOptions: { waitsToMinimizeStalling?: boolean } = {}

  constructor() {
    super()
    this.tell('sourceLoad', { availableVideoTracks: [{ size: { width: 16, height: 9 } }] })
  }
  override onTurn(): void {
    this.tell('playingChange', { isPlaying: this.playing })
  }
  /** Its data come late. An iPhone's player then pauses, unless it may wait. */
  stall(): void {
    this.turn(false)
    if (this.bufferOptions.waitsToMinimizeStalling !== false) setTimeout(() => this.turn(true), 100)
  }
}

const SOUND_MS = 700
/** Those whose player was told to keep an iPhone's audio session. */
const keepers = new Set<Sound>()
const sounds = () => [...phone.players].filter((player) => player instanceof Sound)

class Sound extends Player {
  loop = false
  readonly #source: unknown
  readonly #keepsSession: boolean
  #end: ReturnType<typeof setTimeout> | undefined

  constructor(source: unknown, { keepAudioSessionActive = false } = {}) {
    super()
    this.#source = source
    this.#keepsSession = keepAudioSessionActive
  }
  override onTurn(): void {
    clearTimeout(this.#end)
    if (this.playing && !this.loop) this.#end = setTimeout(() => this.#finish(), SOUND_MS)
    this.#tellStatus()
  }
  #tellStatus(more = {}): void {
    const { playing } = this
    const timeControlStatus = playing ? 'playing' : 'paused'
    const status = { playing, timeControlStatus, playbackState: 'ready', ...more }
    this.tell('playbackStatusUpdate', status)
  }
  #finish(): void {
    this.turn(false)
    this.#tellStatus({ didJustFinish: true })
    if (!this.#keepsSession) endSessionSoon()
  }
  override play(): void {
    if (this.#keepsSession) keepers.add(this)
    if (this.#source) super.play()
  }
  override pause(): void {
    super.pause()
    if (!this.#keepsSession) endSessionSoon()
  }
  remove(): void {
    if (keepers.delete(this)) endSessionSoon()
  }
}

/** `expo-audio` asks only its own players whether somebody still needs the session. */
function endSessionSoon(): void {
  if (phone.os !== 'ios') return
  setTimeout(() => {
    if (keepers.size > 0 || sounds().some(({ playing }) => playing)) return
    for (const player of phone.players) player.turn(false)
  }, 100)
}

export function pullOutHeadphones(): void {
  for (const player of phone.os === 'ios' ? phone.players : sounds()) player.turn(false)
}

export const expoVideo = { createVideoPlayer: () => (phone.newestClip = new Clip()) }
export const expoAudio = {
  setAudioModeAsync: async () => {},
  createAudioPlayer: (...options: ConstructorParameters<typeof Sound>) => new Sound(...options),
}
