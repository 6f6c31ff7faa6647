import { beforeEach, describe, expect, it, vi } from 'vitest'
import { simulateAppState } from '../../app-state/index.node'
import { MediaRequestError } from '../../clip-preparation/shareLoads'
import type { ClipSurfaceConfiguration, ClipSurfaceEvents } from '../contract'
import { LoopedVideo } from './LoopedVideo'

type Listener = (event: object) => void

/** The system's players. What they tell, and when, is up to the test. */
const phone = vi.hoisted(() => {
  const players: FakePlayer[] = []
  class FakePlayer {
    readonly duration = 5
    readonly jumps: number[] = []
    playing = false
    status = 'readyToPlay'
    keepScreenOnWhilePlaying = true
    volume = 1
    readonly #listeners = new Map<string, Listener>()

    constructor() {
      players.push(this)
    }
    set currentTime(seconds: number) {
      this.jumps.push(seconds * 1000)
    }
    addListener(name: string, listener: Listener) {
      this.#listeners.set(name, listener)
      return { remove: () => this.#listeners.delete(name) }
    }
    tell(name: string, event = {}) {
      this.#listeners.get(name)?.(event)
    }
    play = () => void (this.playing = true)
    pause = () => void (this.playing = false)
    /** As on an iPhone. */
    set playbackRate(_rate: number) {
      this.play()
    }
    release = () => void players.splice(players.indexOf(this), 1)
  }
  return {
    players,
    FakePlayer,
    downloads: [] as PromiseWithResolvers<string>[],
    discardMedia: vi.fn<(uri: string) => void>(),
  }
})
vi.mock('expo-video', () => ({ createVideoPlayer: () => new phone.FakePlayer() }))
vi.mock('../../clip-preparation/phone/holdMedia', () => ({
  holdMedia: () => {
    const download = Promise.withResolvers<string>()
    phone.downloads.push(download)
    return { content: download.promise, release() {} }
  },
  discardMedia: phone.discardMedia,
}))

const headphones = vi.hoisted(() => ({ pullOut: () => {} }))
vi.mock('./headphones', () => ({
  watchHeadphones: (onChange: (event: { paused: boolean }) => void) => {
    headphones.pullOut = () => onChange({ paused: true })
    return () => (headphones.pullOut = () => {})
  },
}))

const WINDOW = { startMs: 1000, endMs: 3000 }
const configuration = { uri: 'https://media.test/clip', ...WINDOW } as ClipSurfaceConfiguration
const PLAYING = { active: true, paused: false, playbackRate: 1, distance: 0 }
const WAITING = { ...PLAYING, active: false }

const events = {
  onStatus: vi.fn(),
  onFirstFrame: vi.fn(),
  onLoop: vi.fn(),
  onFailure: vi.fn(),
  onOutsidePause: vi.fn<(event: { paused: boolean }) => void>(),
} satisfies ClipSurfaceEvents

const clips: LoopedVideo[] = []
beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  return () => {
    for (const clip of clips.splice(0)) clip.close()
    phone.downloads.length = 0
    simulateAppState('active')
    vi.useRealTimers()
  }
})

const newest = () => phone.players.at(-1)!
const downloaded = async () => {
  phone.downloads.at(-1)!.resolve('file:///clip.mp4')
  await vi.advanceTimersByTimeAsync(0)
  return newest()
}
const refused = (error: Error) => {
  phone.downloads.at(-1)!.reject(error)
  return vi.advanceTimersByTimeAsync(0)
}
function newClip(controls = PLAYING) {
  const show = () => {}
  const clip = new LoopedVideo(configuration, () => events, show)
  clips.push(clip)
  clip.control(controls)
  return clip
}
async function openClip(controls = PLAYING) {
  const clip = newClip(controls)
  return { clip, player: await downloaded() }
}
const tellSize = (player = newest()) =>
  player.tell('sourceLoad', { availableVideoTracks: [{ size: { width: 16, height: 9 } }] })
async function openReadyClip(controls = PLAYING) {
  const opened = await openClip(controls)
  tellSize()
  opened.clip.frameIsShown()
  return opened
}
const failToDecode = (player = newest()) => player.tell('statusChange', { status: 'error' })

describe('a start', () => {
  const SIGNS: Record<string, (clip: LoopedVideo) => void> = {
    'the first frame': (clip) => clip.frameIsShown(),
    "the picture's size": () => tellSize(),
    'its status': () => newest().tell('statusChange', { status: 'readyToPlay' }),
  }

  it.each(Object.keys(SIGNS))(
    'comes at last when the player keeps %s to itself',
    async (missing) => {
      const { clip, player } = await openClip()
      for (const [name, sign] of Object.entries(SIGNS)) if (name !== missing) sign(clip)
      vi.advanceTimersByTime(2000)
      expect(player.playing).toBe(true)
      expect(events.onFirstFrame).toHaveBeenCalledOnce()
    },
  )

  it('waits for a frame that is late', async () => {
    const { clip } = await openClip()
    tellSize()
    vi.advanceTimersByTime(1000)
    expect(events.onFirstFrame).not.toHaveBeenCalled()
    clip.frameIsShown()
    vi.advanceTimersByTime(2000)
    expect(events.onFirstFrame).toHaveBeenCalledOnce()
  })
})

describe('the window', () => {
  it('begins again between two updates, and once, though the player still tells its old position', async () => {
    const { player } = await openReadyClip()
    const at = (positionMs: number) => player.tell('timeUpdate', { currentTime: positionMs / 1000 })
    player.jumps.length = 0
    at(2970)
    vi.advanceTimersByTime(29)
    expect(player.jumps).toEqual([])
    vi.advanceTimersByTime(1)
    expect(player.jumps).toEqual([WINDOW.startMs])
    at(3010)
    at(1040)
    at(2990)
    vi.advanceTimersByTime(10)
    expect(player.jumps).toEqual([WINDOW.startMs, WINDOW.startMs])
    expect(events.onLoop).toHaveBeenCalledTimes(2)
  })

  it('counts a loop once when the file ends with it', async () => {
    const { player } = await openReadyClip()
    player.tell('timeUpdate', { currentTime: 2.99 })
    vi.advanceTimersByTime(10)
    player.tell('playToEnd')
    expect(events.onLoop).toHaveBeenCalledTimes(1)
  })
})

describe('a failure', () => {
  it('out of sight is no news: the clip begins anew when it comes into view', async () => {
    const { clip } = await openReadyClip(WAITING)
    failToDecode()
    expect(phone.players).toEqual([])
    clip.control(PLAYING)
    await downloaded()
    tellSize()
    clip.frameIsShown()
    expect(newest().playing).toBe(true)
    expect(events.onFailure).not.toHaveBeenCalled()
  })

  it('that broke off a download while the learner was away is made good when they return', async () => {
    newClip()
    await vi.advanceTimersByTimeAsync(0)
    simulateAppState('background')
    await refused(new TypeError('Network request failed'))
    simulateAppState('active')
    await downloaded()
    expect(phone.players).toHaveLength(1)
    expect(events.onFailure).not.toHaveBeenCalled()
  })

  it('in view takes the decoders of the others first, and only then the file for spoilt', async () => {
    const next = await openReadyClip(WAITING)
    const { player } = await openClip()
    failToDecode(player)
    expect(phone.players).toEqual([])
    await downloaded()
    expect(phone.players).toHaveLength(1)
    expect(phone.discardMedia).not.toHaveBeenCalled()
    failToDecode()
    expect(phone.discardMedia.mock.calls).toEqual([[configuration.uri]])
    expect(events.onFailure.mock.calls).toEqual([[{ domain: 'MediaError', causes: [] }]])

    next.clip.control(PLAYING)
    await downloaded()
    expect(phone.players).toHaveLength(2)
  })

  it('after each return is made good: other applications may have needed the decoders', async () => {
    await openReadyClip()
    for (let returns = 0; returns < 2; returns += 1) {
      for (const state of ['background', 'active'] as const) simulateAppState(state)
      failToDecode()
      await downloaded()
    }
    expect(phone.players).toHaveLength(1)
    expect(events.onFailure).not.toHaveBeenCalled()
  })

  it('of a ticket is told at once, so that another can be fetched', async () => {
    newClip(WAITING)
    await refused(new MediaRequestError(403))
    expect(events.onFailure).toHaveBeenCalledWith(expect.objectContaining({ httpStatus: 403 }))
  })
})

describe('somebody else', () => {
  /** Tells it as it happens to the player. */
  const become = (
    player: (typeof phone.players)[number],
    playing: boolean,
    status = 'readyToPlay',
  ) => {
    Object.assign(player, { playing, status })
    player.tell('playingChange', { isPlaying: playing })
  }
  const told = () => events.onOutsidePause.mock.calls.map(([{ paused }]) => paused)

  it('pauses the clip for a call, and one tap lets it go on', async () => {
    const { clip, player } = await openReadyClip()
    become(player, true)
    player.tell('timeUpdate', { currentTime: 2.97 })
    become(player, false)
    vi.advanceTimersByTime(500)
    expect([player.playing, told()]).toEqual([false, [true]])
    clip.control({ ...PLAYING, paused: true })
    clip.control(PLAYING)
    expect(player.playing).toBe(true)
    become(player, true)
    vi.advanceTimersByTime(1000)
    expect(told()).toEqual([true])
  })

  it('pulls out the headphones: the clip is paused', async () => {
    const { player } = await openReadyClip()
    headphones.pullOut()
    expect([player.playing, told()]).toEqual([false, [true]])
  })

  it('has paused nothing while the player buffers or begins again', async () => {
    const { player } = await openReadyClip()
    become(player, false, 'loading')
    vi.advanceTimersByTime(3000)
    become(player, true)
    become(player, false)
    vi.advanceTimersByTime(100)
    become(player, true)
    vi.advanceTimersByTime(1000)
    expect(told()).toEqual([])
  })

  it('has paused nothing while headphones by Bluetooth take their time to begin', async () => {
    const { player } = await openReadyClip()
    player.playing = false
    vi.advanceTimersByTime(1500)
    expect(told()).toEqual([])
    become(player, true)
    vi.advanceTimersByTime(3000)
    expect(told()).toEqual([])
  })

  it('has paused it while it buffered, when it then stands still', async () => {
    const { player } = await openReadyClip()
    become(player, false, 'loading')
    vi.advanceTimersByTime(1000)
    player.status = 'readyToPlay'
    vi.advanceTimersByTime(500)
    expect(told()).toEqual([true])
  })

  it('locks the phone: the clip goes on when the learner returns', async () => {
    const { player } = await openReadyClip()
    simulateAppState('background')
    become(player, false)
    vi.advanceTimersByTime(60_000)
    simulateAppState('active')
    expect(player.playing).toBe(true)
    expect(told()).toEqual([])
  })

  it('presses a headset: the clip goes on, and one out of sight stays silent', async () => {
    const { player } = await openReadyClip({ ...PLAYING, paused: true })
    const { player: next } = await openReadyClip(WAITING)
    vi.advanceTimersByTime(1000)
    become(next, true)
    expect([next.playing, told()]).toEqual([false, []])
    become(player, true)
    expect([player.playing, told()]).toEqual([false, [false]])
  })

  it("isn't behind the late news of a start that a pause has overtaken", async () => {
    const { clip, player } = await openReadyClip()
    clip.control({ ...PLAYING, paused: true })
    become(player, true)
    expect([player.playing, told()]).toEqual([false, []])
  })
})

it('has a player only when it is among the five nearest, also after a swipe', async () => {
  const pages = [0, 1, 2, 3, 4, 5, 6, 7, 8]
  const swipeTo = (shown: number) => {
    for (const page of pages) {
      const active = page === shown
      clips[page]!.control({ ...WAITING, active, distance: Math.abs(page - shown) })
    }
    return vi.advanceTimersByTimeAsync(0)
  }
  const withPlayer = () => pages.filter((page) => shown[page])
  const shown = pages.map(() => false)
  for (const page of pages) {
    const show = (player?: object) => (shown[page] = player !== undefined)
    clips.push(new LoopedVideo(configuration, () => events, show))
  }
  const finishDownloads = async () => {
    for (const download of phone.downloads) download.resolve('file:///clip.mp4')
    await vi.advanceTimersByTimeAsync(0)
  }
  await swipeTo(2)
  await finishDownloads()
  expect(withPlayer()).toEqual([0, 1, 2, 3, 4])
  for (const to of [6, 3]) {
    await swipeTo(to)
    await finishDownloads()
    expect(withPlayer()).toEqual([to - 2, to - 1, to, to + 1, to + 2])
    expect(phone.players).toHaveLength(5)
  }
})

it('keeps the screen on only while it plays', async () => {
  const { player: waiting } = await openReadyClip(WAITING)
  const { clip, player } = await openReadyClip()
  const keepOn = () => [waiting, player].map((one) => one.keepScreenOnWhilePlaying)
  expect(keepOn()).toEqual([false, true])
  clip.control({ ...PLAYING, paused: true })
  expect(keepOn()).toEqual([false, false])
})

it('begins at full volume, also after a notification has lowered it', async () => {
  const { clip, player } = await openReadyClip(WAITING)
  player.volume = 0.5
  clip.control(PLAYING)
  expect(player.volume).toBe(1)
})

it('stays paused at a new speed', async () => {
  const { clip, player } = await openReadyClip({ ...PLAYING, paused: true })
  clip.control({ ...PLAYING, paused: true, playbackRate: 0.8 })
  expect(player.playing).toBe(false)
})
