import { createAudioPlayer } from 'expo-audio'
import type { AudioPlayer } from 'expo-audio'
import { Platform } from 'react-native'
import { prepareAudioSession } from '../../audio/audioSession'
import { cueFile } from '../../clip-preparation/phone/cueFile'
import { files } from '../../files'
import type { FilePath } from '../../files/contract'

const SILENCE: FilePath = 'cache/cues/silence.wav'
const SILENCE_MS = 2000
/** Each call of its player waits for the system's main thread, so none is made between two clips. */
const RESPITE_MS = 1000
/** In the background the system pauses it, too. That may be known a little later. */
const DOUBT_MS = 150

type Report = (event: { paused: boolean }) => void

let silence: Promise<AudioPlayer> | undefined
let isPlaying = false
let report: Report | undefined
/** Of the clip that the headphones have paused. */
let resumed: Report | undefined
let respite: ReturnType<typeof setTimeout> | undefined
let doubt: ReturnType<typeof setTimeout> | undefined

/**
 * Calls when the headphones are pulled out while a clip plays, where the system doesn't pause it then,
 * and when a headset's button pauses the clip or lets it go on.
 * Android leaves that to the players, and of those only `expo-audio`'s do it. So one of them plays
 * silence beside the clip. This can go when `expo-video` calls `setHandleAudioBecomingNoisy`.
 * The button reaches the player that was started last, which is that one, too.
 */
export function watchHeadphones(onChange: Report): () => void {
  if (Platform.OS !== 'android') return () => {}
  report = onChange
  resumed = undefined
  followSoon()
  return () => {
    if (report !== onChange) return // the next clip plays already
    report = undefined
    clearTimeout(doubt)
    followSoon()
  }
}

function followSoon(): void {
  clearTimeout(respite)
  respite = setTimeout(() => follow().catch(() => {}), RESPITE_MS)
}

async function follow(): Promise<void> {
  if (report) silence ??= createSilence()
  const player = await silence
  if (report && !isPlaying) player?.play()
  if (report || !isPlaying) return
  isPlaying = false // or this pause would be taken for somebody else's, and stop the next clip
  player?.pause()
}

function pauseClip(): void {
  const paused = report
  paused?.({ paused: true })
  resumed = paused
}

async function createSilence(): Promise<AudioPlayer> {
  await prepareAudioSession()
  if (!files.info(SILENCE))
    await files.writeBytes(SILENCE, cueFile({ notes: [], stepMs: 0, ringMs: SILENCE_MS }))
  const player = createAudioPlayer({ uri: files.uri(SILENCE) }, { updateInterval: SILENCE_MS })
  player.loop = true
  player.addListener('playbackStatusUpdate', ({ playing, playbackState }) => {
    // One that has failed isn't ready any more.
    const isPaused = isPlaying && !playing && playbackState === 'ready'
    if (isPaused && report) {
      clearTimeout(respite) // or the silence begins again, as if the headset's button let the clip go on
      doubt = setTimeout(pauseClip, DOUBT_MS)
    }
    isPlaying = playing
    if (!playing || report) return
    resumed?.({ paused: false })
    // The system lets it go on when the learner returns, whether a clip plays or not.
    followSoon()
  })
  return player
}
