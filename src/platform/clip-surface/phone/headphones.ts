import { createAudioPlayer } from 'expo-audio'
import type { AudioPlayer } from 'expo-audio'
import { Platform } from 'react-native'
import { setMixedMode } from '../../audio/mixedMode'
import { cueFile } from '../../clip-preparation/phone/cueFile'
import { files } from '../../files'
import type { FilePath } from '../../files/contract'

const SILENCE: FilePath = 'cache/cues/silence.wav'
const SILENCE_MS = 2_000
/** News of a pause for the last clip can come when the next one plays. */
const LATE_NEWS_MS = 150

let silence: Promise<AudioPlayer> | undefined
let report: (() => void) | undefined
let alarm: ReturnType<typeof setTimeout> | undefined

/**
 * Calls when the headphones are pulled out while a clip plays, where the system doesn't pause it then.
 * Android leaves that to the players, and of those only `expo-audio`'s do it. So one of them plays
 * silence beside the clip. This can go when `expo-video` calls `setHandleAudioBecomingNoisy`.
 */
export function watchHeadphones(onPulledOut: () => void): () => void {
  if (Platform.OS !== 'android') return () => {}
  report = onPulledOut
  silence ??= createSilence()
  silence.then((player) => report && player.play()).catch(() => {})
  return () => {
    if (report !== onPulledOut) return // the next clip plays already
    report = undefined
    clearTimeout(alarm)
    silence?.then((player) => report || player.pause()).catch(() => {})
  }
}

async function createSilence(): Promise<AudioPlayer> {
  await setMixedMode()
  if (!files.info(SILENCE))
    await files.writeBytes(SILENCE, cueFile({ notes: [], stepMs: 0, ringMs: SILENCE_MS }))
  const player = createAudioPlayer({ uri: files.uri(SILENCE) }, { updateInterval: SILENCE_MS })
  player.loop = true
  let wasPlaying = false
  player.addListener('playbackStatusUpdate', ({ playing, playbackState }) => {
    clearTimeout(alarm)
    if (playing && !report) player.pause() // started by a headset's button
    // One that has failed isn't ready any more.
    const isPaused = wasPlaying && !playing && playbackState === 'ready'
    if (isPaused && report) alarm = setTimeout(() => report?.(), LATE_NEWS_MS)
    wasPlaying = playing
  })
  return player
}
